import type { Line } from './stage'

const WIDTHS = [-9, -62, 15, 15, 18, 6]

const print = (cells: string[]) =>
  console.log(WIDTHS.map((width, index) => cells[index]?.[width < 0 ? 'padEnd' : 'padStart'](Math.abs(width))).join(''))

export const printHead = () => print(['name', 'what', 'figure', 'bare page', 'bar', 'held'])

/** Whether the figure holds. One that could not be measured doesn't. */
export function printLine(name: string, { what, unit, bar }: Line, value = Number.NaN, bare = Number.NaN): boolean {
  const amount = (number: number) => (Number.isNaN(number) ? '–' : `${Number(number.toFixed(1))} ${unit}`.trim())
  const cells = [name, what, amount(value), Number.isNaN(bare) ? '' : amount(bare)]
  if (!bar) {
    print(cells)
    return true
  }
  const bound = 'atMost' in bar ? bar.atMost : bar.atLeast
  const limit = typeof bound === 'number' ? bound : bound(bare)
  const [held, sign] = 'atMost' in bar ? [value <= limit, '≤'] : [value >= limit, '≥']
  print([...cells, `${sign} ${amount(limit)}`, held ? 'yes' : 'NO'])
  return held
}
