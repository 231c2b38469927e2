// A picture in the form that a terminal draws (sixel): a palette, then bands of six rows, colour by colour.
import { readFile } from 'node:fs/promises'
import type { Size } from '../rfb'

const BAND = 6

/** A letter tells which of the six pixels below one another have the colour. */
const letterOf = (bits: number) => String.fromCharCode(63 + bits)
const packed = (letters: string) => letters.replace(/(.)\1{3,}/g, (run, letter) => `!${run.length}${letter}`)

export async function sixelOf(path: string, { width, height }: Size): Promise<string> {
  const { default: sharp } = await import('sharp')
  const fitted = sharp(await readFile(path))
    .resize(width, height, { fit: 'cover' })
    .removeAlpha()
  const rgb = await sharp(await fitted.png({ palette: true }).toBuffer())
    .removeAlpha()
    .raw()
    .toBuffer()
  const colours = new Map<number, number>()
  const pixels = Array.from({ length: width * height }, (_, index) => {
    const colour = rgb.readUIntBE(index * 3, 3)
    if (!colours.has(colour)) colours.set(colour, colours.size)
    return colours.get(colour) ?? 0
  })
  const percent = (colour: number, shift: number) => Math.round((((colour >> shift) & 255) / 255) * 100)
  const palette = [...colours].map(
    ([colour, number]) => `#${number};2;${percent(colour, 16)};${percent(colour, 8)};${percent(colour, 0)}`,
  )

  const bands: string[] = []
  for (let top = 0; top < height; top += BAND) {
    const rows = new Map<number, number[]>()
    pixels.slice(top * width, (top + BAND) * width).forEach((number, index) => {
      const bits = rows.get(number) ?? Array<number>(width).fill(0)
      bits[index % width] = (bits[index % width] ?? 0) | (1 << Math.floor(index / width))
      rows.set(number, bits)
    })
    bands.push([...rows].map(([number, bits]) => `#${number}${packed(bits.map(letterOf).join(''))}`).join('$'))
  }
  return `\x1bPq${palette.join('')}${bands.join('-')}\x1b\\`
}
