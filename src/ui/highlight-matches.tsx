import type { ReactNode } from 'react'

const PATTERN_CHARACTERS = /[\\^$.*+?()[\]{}|/]/g

/** Marks each occurrence of the query, whatever its case. Lower-casing the text instead would shift it after an "İ". */
export function highlightMatches(text: string, query: string): ReactNode {
  if (!query) return text
  const occurrence = new RegExp(`(${query.replace(PATTERN_CHARACTERS, '\\$&')})`, 'iu')
  return text.split(occurrence).map((piece, index) => (index % 2 ? <mark key={index}>{piece}</mark> : piece))
}
