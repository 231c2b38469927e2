import { collapseSpaces } from '../rules/values'

const FENCED_CODE = /```[\s\S]*?```/g
const TABLE_RULE = /^\|[ |:-]+$/gm
const TABLE_ROW = /^\|.*\|$/gm
/** An underscore inside a word marks nothing: it belongs to a name, such as a file's. */
const OUTER_UNDERSCORES = /(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
// Both look only so far from each bracket: a message of nothing else would take them seconds.
const IMAGE = /!\[[^[\]]*\]\([^)]{0,2000}\)/g
const LINK_OR_IMAGE = /!?\[([^[\]]*)\]\([^)]{0,2000}\)/g
/** Digits are a mark only as a list number: "2025年预算" and "3.5 mm" keep theirs. */
const LEADING_MARKS = /^(?:[\s>*#+.)-]|\d+(?:\)|\.(?!\d)))+/

export const splitLines = (text: string) => text.split('\n')

/** Never leaves half an emoji at the end. */
export const cutText = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')

/** Markdown as one line of plain text. */
export function markdownExcerpt(text: string | null | undefined, max = 80): string {
  const plain = collapseSpaces(
    (text ?? '')
      .replace(FENCED_CODE, ' ')
      .replace(TABLE_RULE, '')
      .replace(TABLE_ROW, (row) => row.replaceAll('|', ' '))
      .replace(/[`*>#~]+/g, '')
      .replace(OUTER_UNDERSCORES, '')
      .replace(IMAGE, '')
      .replace(LINK_OR_IMAGE, '$1'),
  )
  return plain.length > max ? `${cutText(plain, max - 1)}…` : plain
}

/** A title taken from a message: its first line of words, cut at a space where there is a late one. */
export function firstLineSummary(text: string | null | undefined, limit = 80): string {
  const line = splitLines(text ?? '')
    .map((raw) => raw.replace(LEADING_MARKS, '').trim())
    .find(Boolean)
  const plain = collapseSpaces(
    (line ?? '')
      .replace(/[*`~]+/g, '')
      .replace(OUTER_UNDERSCORES, '')
      .replace(LINK_OR_IMAGE, '$1'),
  )
  if (plain.length <= limit) return plain
  const cut = cutText(plain, limit)
  const lastSpace = cut.lastIndexOf(' ')
  return (lastSpace > limit / 2 ? cut.slice(0, lastSpace) : cut).trim()
}
