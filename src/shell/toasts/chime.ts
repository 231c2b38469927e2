import { IS_NATIVE_APP } from '@/core/device/surface'

const SUSPEND_AFTER_MS = 1000
const VOLUME = 0.18
const NOTES = [
  { hertz: 1568, offset: 0, duration: 0.42 },
  { hertz: 2093, offset: 0.08, duration: 0.45 },
]
/** A note is a bell with a softer tone an octave below. */
const VOICES = [
  { type: 'sine', pitch: 1, peak: 0.9, attack: 0.012 },
  { type: 'triangle', pitch: 0.5, peak: 0.18, attack: 0.02 },
] as const

declare global {
  interface Window {
    webkitAudioContext?: typeof AudioContext
  }
}

let shared: AudioContext | undefined
let suspendTimer: ReturnType<typeof setTimeout> | undefined
let waking = false

const ignore = () => {}

function sharedContext(): AudioContext | undefined {
  try {
    shared ??= new (window.AudioContext ?? window.webkitAudioContext)()
  } catch {}
  return shared
}

function playChime(context: AudioContext): void {
  const master = context.createGain()
  master.gain.value = VOLUME
  master.connect(context.destination)
  for (const { hertz, offset, duration } of NOTES) {
    const start = context.currentTime + offset
    for (const { type, pitch, peak, attack } of VOICES) {
      const envelope = context.createGain()
      envelope.gain.setValueAtTime(0, start)
      envelope.gain.linearRampToValueAtTime(peak, start + attack)
      envelope.gain.exponentialRampToValueAtTime(0.001, start + duration)
      const oscillator = context.createOscillator()
      oscillator.type = type
      oscillator.frequency.value = hertz * pitch
      oscillator.connect(envelope).connect(master)
      oscillator.start(start)
      oscillator.stop(start + duration + 0.05)
    }
  }
  // A running context keeps the audio device awake, even in silence.
  suspendTimer = setTimeout(() => context.state === 'running' && context.suspend().catch(ignore), SUSPEND_AFTER_MS)
}

export function triggerChime(): void {
  const context = sharedContext()
  // A browser holds the waking back until the first gesture; every chime since would then sound at once.
  if (!context || waking) return
  clearTimeout(suspendTimer)
  if (context.state !== 'suspended') {
    playChime(context)
    return
  }
  waking = true
  context
    .resume()
    .then(() => playChime(context), ignore)
    .finally(() => {
      waking = false
    })
}

function unlockAudioOnGesture(): void {
  const listening = new AbortController()
  function unlock() {
    listening.abort()
    if (shared?.state === 'suspended') shared.resume().catch(ignore)
  }
  for (const gesture of ['pointerdown', 'keydown']) addEventListener(gesture, unlock, { signal: listening.signal })
}

if (!IS_NATIVE_APP) unlockAudioOnGesture()
