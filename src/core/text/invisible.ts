/** Editable fields and pasted text bring U+200B and U+FEFF along; they count as nothing. */
export const stripInvisible = (text: string) => text.replace(/[\u200B\uFEFF]/g, '')

export const isBlank = (text: string) => !stripInvisible(text).trim()
