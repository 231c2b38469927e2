import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { basename } from 'node:path'
import { type Emoticon, emojiImageUrls } from '../../src/core/text/emoticons'
import { draw } from './canvas'
import { ACTS, type Act } from './emoticon-acts'
import { ASIDES, MOVES, type Pose } from './emoticon-moves'

/** Twice the largest size that an emoticon is shown at. */
const FRAME_PX = 52
/** The emoji's 36 units, with room to hop and swell. */
const STAGE = '-3 -4.5 42 42'
const MOVE_FRAMES = 28
/** A long strip repeats its move, with a rest after each: a chat full of restless faces can't be read. */
const FRAMES_PER_REPEAT = 50
const BLINK = [0.55, 0.12, 0.12, 0.55]

function shapesOf(emoji: string): string {
  const file = createRequire(import.meta.url).resolve(`@twemoji/svg/${basename(emojiImageUrls(emoji)[0] ?? '')}`)
  return readFileSync(file, 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
}

/** The set draws open eyes as small upright ellipses. */
const withEyesOpen = (shapes: string, share: number) =>
  shapes.replace(/rx="(2|2\.5)" ry="(3|3\.5)"/g, (_, rx, ry) => `rx="${rx}" ry="${ry * share}"`)

const DEEPER_GREYS: Record<string, string> = { '#E1E8ED': '#BCCAD5', '#CCD6DD': '#9FB1BF', '#99AAB5': '#748896' }
const deepened = (shapes: string) => shapes.replace(/#\w{6}/g, (colour) => DEEPER_GREYS[colour] ?? colour)

function posed(shapes: string, { x = 0, y = 0, turn = 0, size = 1, stretch = 1, pivot = 18, opacity = 1 }: Pose) {
  if (size < 0.01) return ''
  const scale = `${size / stretch} ${size * stretch}`
  const transform = `translate(${18 + x} ${pivot + y}) rotate(${turn}) scale(${scale}) translate(-18 ${-pivot})`
  return `<g transform="${transform}" opacity="${opacity}">${shapes}</g>`
}

function scene({ emoji, move, becomes, aside }: Act, frame: number, frames: number): string {
  const period = Math.ceil(frames / Math.max(1, Math.floor(frames / FRAMES_PER_REPEAT)))
  const moving = period < MOVE_FRAMES + BLINK.length ? period : MOVE_FRAMES
  const step = frame % period
  if (step >= moving) {
    const blinkStart = Math.floor((moving + period - BLINK.length) / 2)
    return withEyesOpen(shapesOf(emoji), BLINK[step - blinkStart] ?? 1)
  }
  const time = step / moving
  const face = becomes && time > 0.2 && time < 0.8 ? becomes : emoji
  return posed(shapesOf(face), MOVES[move](time)) + (aside ? posed(shapesOf(aside[0]), ASIDES[aside[1]](time)) : '')
}

/** The emoticon's frames, one below the other. */
export function emoticonStrip({ key, frames }: Emoticon) {
  const act = ACTS[key]
  if (!act) throw new Error(`The emoticon "${key}" has no act`)
  const cells = Array.from(
    { length: frames },
    (_, frame) => `<svg y="${frame}" width="1" height="1" viewBox="${STAGE}">${scene(act, frame, frames)}</svg>`,
  )
  const shapes = act.pale ? deepened(cells.join('')) : cells.join('')
  return draw(shapes, `0 0 1 ${frames}`, FRAME_PX, FRAME_PX * frames).png({ colours: 96, dither: 0 })
}
