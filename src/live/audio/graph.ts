// Browsers let an audio graph run only if it is made and resumed inside a person's press.
import { tolerate } from '../failures'

const PREWARM_TTL_MS = 5000

export const resumeGraph = (context?: AudioContext | null) => void tolerate(() => context?.resume())
export const closeGraph = (context?: AudioContext | null) => void tolerate(() => context?.close())

export function createAudioGraph(): AudioContext | null {
  try {
    const Graph = window.AudioContext ?? (window as { webkitAudioContext?: typeof AudioContext }).webkitAudioContext
    const context = new Graph({ latencyHint: 'interactive' })
    resumeGraph(context)
    return context
  } catch {
    return null
  }
}

let prewarmed: AudioContext | null = null

/** For a press whose call begins only after a request. */
export function prewarmCallAudio(): void {
  if (prewarmed) return
  const context = createAudioGraph()
  prewarmed = context
  setTimeout(() => prewarmed === context && closeGraph(takePrewarmedAudio()), PREWARM_TTL_MS)
}

export function takePrewarmedAudio(): AudioContext | null {
  const context = prewarmed
  prewarmed = null
  return context?.state === 'closed' ? null : context
}
