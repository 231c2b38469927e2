const MOST_MARKS = 1200
const MOST_DEPTH = 32

/** What makes the parser search for a partner. An underscore inside a word doesn't. */
const MARKS = /[[\]*~]|<[!?]|\b_+|(?<!_)_+\b/g
/** A blank line or a list item ends the stretch in which marks can pair up. */
const STRETCH_END = /\n(?=[ \t]*\r?\n| {0,3}[-+*] +\S)/
const DEEP_BLOCKS = new RegExp(`^(?:[ \\t]*(?:>|[-+*][ \\t]|\\d{1,9}[.)][ \\t])){${MOST_DEPTH}}`, 'm')

const marksIn = (stretch: string) => stretch.match(MARKS)?.join('').length ?? 0

/**
 * The parser's time grows with the square of a paragraph's brackets and emphasis marks, and its stack with the
 * depth of quotes and lists: one message that nobody would write by hand could freeze everyone who opens the chat.
 * Fenced code counts too, since only the parser knows whether a fence is one.
 */
export function isTangled(text: string): boolean {
  const effort = text.split(STRETCH_END).reduce((sum, stretch) => sum + marksIn(stretch) ** 2, 0)
  return effort > MOST_MARKS ** 2 || DEEP_BLOCKS.test(text)
}
