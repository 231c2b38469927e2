export const CODE_LENGTH = 6

/** An input method may type full-width digits, and a pasted code may hold blanks. */
export const digitsOf = (text: string) => text.normalize('NFKC').replace(/\D/g, '')
