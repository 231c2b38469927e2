import { type ClassValue, clsx } from 'clsx'

/** Joins the truthy class names. Widgets bring only pieces, and the layers let a caller's utilities win over those. */
export const joinClassNames = (...names: ClassValue[]) => clsx(names)
