import { splitCodeBlocks } from '@/core/text/tokens'

const MOST_MARKS = 1000
const MOST_DEPTH = 32

/** A blank line, a list item or a table row ends the stretch in which marks can pair up. */
const STRETCH_END = /\n(?=[ \t]*(?:\r?\n|[-+*] |1[.)] ))/
const DEEP_BLOCKS = new RegExp(`^(?:[ \\t]*(?:>|[-+*][ \\t]|\\d{1,9}[.)][ \\t])){${MOST_DEPTH}}`, 'm')

const hasTooManyMarks = (stretch: string) =>
  stretch.length > MOST_MARKS && (stretch.match(/[[\]*_~]/g)?.length ?? 0) > MOST_MARKS

/**
 * The parser's time grows with the square of a paragraph's brackets and emphasis marks, and its stack with the
 * depth of quotes and lists. One message that nobody would write by hand could freeze everyone who opens the chat.
 */
export function isTangled(text: string): boolean {
  return splitCodeBlocks(text).some(
    (part) =>
      part.kind === 'prose' && (DEEP_BLOCKS.test(part.text) || part.text.split(STRETCH_END).some(hasTooManyMarks)),
  )
}
