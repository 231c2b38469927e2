// A text may begin with a block of settings between two "---" lines, which is for the machine and not for the reader.
import type { DiffLine } from '../../api/knowledge/knowledge'

const FENCE = '---'

/** How many lines the block takes, with the blank ones after it. */
export function frontMatterEnd(lines: readonly string[]): number {
  const closing = lines[0] === FENCE ? lines.indexOf(FENCE, 1) : -1
  if (closing < 0) return 0
  const firstOfText = lines.findIndex((line, index) => index > closing && line.trim() !== '')
  return firstOfText < 0 ? lines.length : firstOfText
}

export function stripFrontMatter(text: string): string {
  const lines = text.split(/\r?\n/)
  return lines.slice(frontMatterEnd(lines)).join('\n')
}

/** The block may be of another length in the old text than in the new. */
export function diffWithoutFrontMatter(diff: readonly DiffLine[]): DiffLine[] {
  const sides = [diff.filter(({ op }) => op !== 'add'), diff.filter(({ op }) => op !== 'del')]
  const hidden = new Set(sides.flatMap((side) => side.slice(0, frontMatterEnd(side.map(({ text }) => text)))))
  return diff.filter((line) => !hidden.has(line))
}

export const diffCounts = (diff: readonly DiffLine[]) => ({
  added: diff.filter(({ op }) => op === 'add').length,
  removed: diff.filter(({ op }) => op === 'del').length,
})
