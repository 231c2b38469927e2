import type { DiffLine } from '../api/knowledge/knowledge'

// The table takes four bytes a cell. Past its limit the changed middle is shown as removed and added whole.
const LINE_DIFF_MAX_CELLS = 4_000_000
const VERSION_DIFF_MAX_CELLS = 250_000

/** For prose, where the kind of line break is no change. */
export const lineDiff = (before: string, after: string) =>
  diffLines(before.split(/\r?\n/), after.split(/\r?\n/), (n, m) => n * m <= LINE_DIFF_MAX_CELLS)

/** For settings and skill files: exact, and with a lower limit, since one page shows many. */
export const versionLineDiff = (before: string, after: string) =>
  diffLines(before.split('\n'), after.split('\n'), (n, m) => (n + 1) * (m + 1) <= VERSION_DIFF_MAX_CELLS)

const marked = (op: DiffLine['op'], lines: string[]) => lines.map((text): DiffLine => ({ op, text }))

function diffLines(before: string[], after: string[], fits: (removed: number, added: number) => boolean): DiffLine[] {
  const shorter = Math.min(before.length, after.length)
  let head = 0
  while (head < shorter && before[head] === after[head]) head++
  let tail = 0
  while (head + tail < shorter && before.at(-1 - tail) === after.at(-1 - tail)) tail++

  const removed = before.slice(head, before.length - tail)
  const added = after.slice(head, after.length - tail)
  return [
    ...marked('same', before.slice(0, head)),
    ...(fits(removed.length, added.length)
      ? align(removed, added)
      : [...marked('del', removed), ...marked('add', added)]),
    ...marked('same', before.slice(before.length - tail)),
  ]
}

/** By the longest common subsequence; on a tie the removal comes first. */
function align(before: string[], after: string[]): DiffLine[] {
  const width = after.length + 1
  const table = new Uint32Array((before.length + 1) * width)
  const common = (i: number, j: number) => table[i * width + j] ?? 0
  for (let i = before.length - 1; i >= 0; i--) {
    for (let j = after.length - 1; j >= 0; j--) {
      table[i * width + j] =
        before[i] === after[j] ? common(i + 1, j + 1) + 1 : Math.max(common(i + 1, j), common(i, j + 1))
    }
  }

  const lines: DiffLine[] = []
  let [i, j] = [0, 0]
  while (i < before.length && j < after.length) {
    const op = before[i] === after[j] ? 'same' : common(i + 1, j) >= common(i, j + 1) ? 'del' : 'add'
    lines.push({ op, text: (op === 'add' ? after[j] : before[i]) ?? '' })
    if (op !== 'add') i++
    if (op !== 'del') j++
  }
  return [...lines, ...marked('del', before.slice(i)), ...marked('add', after.slice(j))]
}

type FoldedDiffRow = ({ kind: 'line' } & DiffLine) | { kind: 'fold'; count: number }

const isChange = ({ op }: DiffLine) => op !== 'same'

/** The changes with `context` lines round each, and a count for every run between them. No change gives no rows. */
export function foldDiffContext(diff: readonly DiffLine[], context = 2): FoldedDiffRow[] {
  if (!diff.some(isChange)) return []
  const rows: FoldedDiffRow[] = []
  for (const [index, line] of diff.entries()) {
    const last = rows.at(-1)
    if (diff.slice(Math.max(0, index - context), index + context + 1).some(isChange))
      rows.push({ kind: 'line', ...line })
    else if (last?.kind === 'fold') last.count++
    else rows.push({ kind: 'fold', count: 1 })
  }
  return rows
}
