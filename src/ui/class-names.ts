import { type ClassValue, clsx } from 'clsx'
import { twMerge } from 'tailwind-merge'

/** Joins the truthy class names; of two conflicting utilities the later one wins. */
export const joinClassNames = (...names: ClassValue[]) => twMerge(clsx(names))
