// People stand in front of the same pale skies as the digital employees, and their shoulders are hills.
import { CAST, type Sitter } from './portrait-cast'
import * as shapes from './portrait-shapes'

const filled = (colour: string, shape: string | undefined) => (shape ? `<g fill="${colour}" color="${colour}">${shape}</g>` : '')
const line = (path: string, colour: string, width: number) => `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`
const backdrop = (sky: string) => `<path fill="${sky}" d="M0 0h40v40H0z"/><path d="M0 30C5 24 9 21.6 14 23.4S25 31 31 25.4S37 21 40 21.6V40H0Z" fill="#2B5F86" opacity=".1"/>`

const NECK = '<path d="M16.4 24h7.2v6.6c-1.4 2.4-5.8 2.4-7.2 0z"/>'
const EARS = '<ellipse cx="11.7" cy="19.2" rx="1.7" ry="2.2"/><ellipse cx="28.3" cy="19.2" rx="1.7" ry="2.2"/>'
const FACE = '<path d="M11.6 16.4C11.6 10.6 15 8 20 8s8.4 2.6 8.4 8.4v2.8c0 5.4-3.4 9.2-8.4 9.2s-8.4-3.8-8.4-9.2z"/>'
const OPEN_EYES = filled('#2A2626', '<ellipse cx="16.6" cy="19" rx="1.05" ry="1.35"/><ellipse cx="23.4" cy="19" rx="1.05" ry="1.35"/>')
const LAUGHING_EYES = line('M15.2 19.6c.6-1.3 2.2-1.3 2.8 0M22 19.6c.6-1.3 2.2-1.3 2.8 0', '#2A2626', 1.1)
const DARKER_BROWS: Partial<Record<Sitter['hair'], string>> = { white: '#B9BFC1', silver: '#8D979E' }

function figure(sitter: Sitter): string {
  const [face, shade, lips] = shapes.skin[sitter.skin]
  const hair = shapes.hair[sitter.hair]
  const [cut, cloth, second] = sitter.clothes
  const [headwear, tint = ''] = sitter.headwear ?? []
  const [wornBehind, wornInFront] = headwear ? shapes.worn[headwear] : []
  return [
    filled(hair, shapes.behind[sitter.behind]),
    shapes.wear[cut](shapes.cloth[cloth], second),
    filled(tint, wornBehind),
    filled(shade, headwear === 'scarf' ? NECK : NECK + EARS),
    filled(face, FACE),
    sitter.old && line('M15.6 21.9c-.5.7-.7 1.4-.6 2.1M24.4 21.9c.5.7.7 1.4.6 2.1', shade, 0.8),
    sitter.beard && filled(hair, shapes.beard[sitter.beard]),
    line('M15 16.2c.9-.7 2-.8 3-.4M25 16.2c-.9-.7-2-.8-3-.4', DARKER_BROWS[sitter.hair] ?? hair, 1),
    sitter.laughing ? LAUGHING_EYES : OPEN_EYES,
    line(shapes.mouth[sitter.mouth ?? 'smile'], sitter.beard === 'full' ? face : lips, 1.15),
    filled(hair, shapes.front[sitter.front]),
    sitter.glasses && `<g fill="#fff" fill-opacity=".28" stroke="#33363F" stroke-width=".95">${shapes.glasses[sitter.glasses]}<path d="M19.2 18.6h1.6" fill="none"/></g>`,
    filled(tint, wornInFront),
  ]
    .filter(Boolean)
    .join('')
}

export const PORTRAIT_BOX = '2 2.6 36 36'
export const portrait = (sitter: Sitter) => backdrop(shapes.sky[sitter.sky]) + figure(sitter)

/** Two people, and a digital employee in front of them. */
export function everyone(): string {
  const people = CAST.slice(0, 2).map((sitter, place) => `<g transform="translate(${place * 14.5 - 0.5} 5.5) scale(.66)">${figure(sitter)}</g>`)
  const hill = filled(shapes.cloth.ink, '<path d="M0 42V31.5C9 33 13 23.5 20 23.5S31 33 40 31.5V42z"/>')
  const eyes = filled('#fff', '<ellipse cx="17.4" cy="30.4" rx="1.25" ry="1.7"/><ellipse cx="22.6" cy="30.4" rx="1.25" ry="1.7"/>')
  return backdrop(shapes.sky.sand) + people.join('') + hill + eyes
}
