const MOST_MARKS = 1200
const MOST_DEPTH = 32
/** Lines, and the quotes and list items that they open. */
const MOST_BLOCKS = 3000

/** What makes the parser search for a partner. An underscore inside a word doesn't. */
const MARKS = /[[\]*~]|<[!?]|\b_+|(?<!_)_+\b/g
/** A blank line or a list item ends the stretch in which marks can pair up. */
const STRETCH_END = /\n(?=[ \t]*\r?\n| {0,3}[-+*] +\S)/
/** Opens a quote or a list item. */
const OPENER = /[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])(?:[ \t]|$))/gy

/** After a blank line, or a title or a sentence that follows one: the head, the rule and the rows of a table. */
const TABLE = /^\n?(?:(?:[\p{L}#]|\*\*).*\n)?(\|[^\\\r\n]*\|)\n((?:\| *:?-+:? *)+\|)(?:\n\|.*)+/u

const cellsIn = (row: string) => row.split('|').length

/** Marks pair up only within a row, but rows under a rule that doesn't fit its head are one paragraph. */
function partAtRows(stretch: string): string[] {
  const [table, head = '', rule = ''] = stretch.match(TABLE) ?? []
  if (!table || cellsIn(head) !== cellsIn(rule)) return [stretch]
  return [...table.split('\n'), stretch.slice(table.length)]
}

const marksIn = (stretch: string) => stretch.match(MARKS)?.join('').length ?? 0

/**
 * The parser's time grows with the square of a paragraph's brackets and emphasis marks and of a text's quotes and
 * lists, and its stack with their depth: one message that nobody would write by hand could freeze everyone who
 * opens the chat. Fenced code counts too, since only the parser knows whether a fence is one.
 */
export function isTangled(text: string): boolean {
  const depths = text.split(/\r\n?|\n/).map((line) => line.match(OPENER)?.length ?? 0)
  const blocks = depths.reduce((sum, depth) => sum + depth, depths.length)
  if (blocks > MOST_BLOCKS || depths.some((depth) => depth >= MOST_DEPTH)) return true
  // What looks like a table may lie inside a block of HTML, and go on as a paragraph where that ends.
  const stretches = text.split(STRETCH_END).flatMap(/^ *</m.test(text) ? (stretch) => stretch : partAtRows)
  const effort = stretches.reduce((sum, stretch) => sum + marksIn(stretch) ** 2, 0)
  return effort > MOST_MARKS ** 2
}
