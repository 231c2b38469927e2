import type { Rect, Size } from './rfb'
import type { Picture } from './screen'

export interface Point {
  x: number
  y: number
}

export const whole = ({ width, height }: Size): Rect => ({ x: 0, y: 0, width, height })

export const contains = ({ x, y, width, height }: Rect, point: Point) =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height

/** The smallest rectangle round both, as far as it lies on the screen. */
export function joined(first: Rect | null, second: Rect, screen: Size): Rect {
  const both = [first ?? second, second]
  const [x, y] = [Math.min(...both.map(({ x }) => x)), Math.min(...both.map(({ y }) => y))]
  const right = Math.min(screen.width, Math.max(...both.map(({ x, width }) => x + width)))
  const bottom = Math.min(screen.height, Math.max(...both.map(({ y, height }) => y + height)))
  return { x, y, width: Math.max(0, right - x), height: Math.max(0, bottom - y) }
}

const rowStart = (picture: Size, area: Rect, row: number) => ((area.y + row) * picture.width + area.x) * 4

export function cutOut(picture: Picture, area: Rect): Buffer {
  const pixels = Buffer.alloc(area.width * area.height * 4)
  for (let row = 0; row < area.height; row++) {
    const start = rowStart(picture, area, row)
    picture.pixels.copy(pixels, row * area.width * 4, start, start + area.width * 4)
  }
  return pixels
}

export function putIn(picture: Picture, area: Rect, pixels: Buffer): void {
  for (let row = 0; row < area.height; row++)
    pixels.copy(picture.pixels, rowStart(picture, area, row), row * area.width * 4, (row + 1) * area.width * 4)
}

/** Its tip is the top left corner. */
const ARROW = [
  '#',
  '##',
  '#.#',
  '#..#',
  '#...#',
  '#....#',
  '#.....#',
  '#......#',
  '#.......#',
  '#........#',
  '#.....#####',
  '#..#..#',
  '#.# #..#',
  '##  #..#',
  '#    #..#',
  '     ####',
]
export const ARROW_SIZE: Size = { width: 16, height: ARROW.length }

/** Into the pixels of `area`. */
export function drawArrow(pixels: Buffer, area: Rect, tip: Point): Buffer {
  ARROW.forEach((row, down) => {
    for (const [across, dot] of [...row].entries()) {
      const point = { x: tip.x + across, y: tip.y + down }
      const at = ((point.y - area.y) * area.width + point.x - area.x) * 4
      if (dot !== ' ' && contains(area, point)) pixels.fill(dot === '#' ? 24 : 255, at, at + 4)
    }
  })
  return pixels
}

/** As RFB's cursor shape: the pixels, then a bit for each that says whether it shows. */
export const ARROW_SHAPE = Buffer.concat([
  drawArrow(Buffer.alloc(ARROW_SIZE.width * ARROW_SIZE.height * 4), whole(ARROW_SIZE), { x: 0, y: 0 }),
  ...ARROW.map((row) => {
    const bits = Number.parseInt(row.padEnd(ARROW_SIZE.width).replace(/\S/g, '1').replace(/ /g, '0'), 2)
    return Buffer.of(bits >> 8, bits)
  }),
])
