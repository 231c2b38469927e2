/** The colour family of a badge; every status table maps to one. */
export type Tone = 'gray' | 'blue' | 'purple' | 'amber' | 'red' | 'cyan' | 'green'

const ID_TONES = ['blue', 'purple', 'green', 'cyan', 'amber'] as const

/** The same thing has the same colour on every page and device. */
export function toneForId(id: string): Tone {
  let hash = 0
  for (let index = 0; index < id.length; index++) hash = (hash * 31 + id.charCodeAt(index)) >>> 0
  return ID_TONES[hash % ID_TONES.length] ?? 'blue'
}
