/** A sign at its end belongs to the list or the sentence from which it was copied. */
export const isEmailAddress = (text: string) =>
  text.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]*[^\s@\p{P}\p{S}\p{C}]$/u.test(text)
