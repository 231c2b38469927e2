/** The colour family of a badge; every status table maps to one. */
export type Tone = 'gray' | 'blue' | 'purple' | 'amber' | 'red' | 'cyan' | 'green'

const ID_TONES = ['blue', 'purple', 'green', 'cyan', 'amber'] as const

/** The same thing has the same colour on every page and device. */
export function colorForId<Color>(id: string, colors: readonly [Color, ...Color[]]): Color {
  let hash = 0
  for (let index = 0; index < id.length; index++) hash = (hash * 31 + id.charCodeAt(index)) >>> 0
  return colors[hash % colors.length] ?? colors[0]
}

export const toneForId = (id: string): Tone => colorForId(id, ID_TONES)
