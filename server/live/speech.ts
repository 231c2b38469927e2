// There is no speech engine: a voice is a hum with the rhythm of speech, and hearing is a measure of loudness.
import { isVoiced } from '@/core/rules/live/call-wire'
import { clamp } from '@/core/rules/values'

export const INPUT_RATE_HZ = 16_000
export const OUTPUT_RATE_HZ = 24_000

const SYLLABLES_PER_SECOND = 4
const HARMONICS = 12

/** A Chinese character is a syllable, and so is a group of vowels. */
export const secondsToSay = (text: string) =>
  clamp((text.match(/\p{Script=Han}|[aeiouy]+/giu)?.length ?? 0) / SYLLABLES_PER_SECOND, 0.8, 8)

/** Little-endian PCM16. It begins and ends in silence, so that it never clicks. */
export function hum(seconds: number, pitchHz: number, rateHz = OUTPUT_RATE_HZ): Buffer {
  const count = Math.round(seconds * rateHz)
  const syllables = Math.max(1, Math.round(seconds * SYLLABLES_PER_SECOND))
  const pcm = Buffer.alloc(count * 2)
  for (let index = 0, phase = 0; index < count; index++) {
    const place = (index / count) * syllables
    phase += (2 * Math.PI * pitchHz * (1 + 0.08 * Math.sin(place * 1.9) - (0.1 * index) / count)) / rateHz
    let sample = 0
    for (let harmonic = 1; harmonic <= HARMONICS; harmonic++) sample += Math.sin(phase * harmonic) / harmonic ** 1.4
    pcm.writeInt16LE(Math.round(sample * Math.abs(Math.sin(Math.PI * place)) * 5000), index * 2)
  }
  return pcm
}

export function toWav(pcm: Buffer, rateHz = OUTPUT_RATE_HZ): Buffer {
  const head = Buffer.from('RIFF....WAVEfmt \x10\0\0\0\x01\0\x01\0........\x02\0\x10\0data....', 'latin1')
  head.writeUInt32LE(36 + pcm.length, 4)
  head.writeUInt32LE(rateHz, 24)
  head.writeUInt32LE(rateHz * 2, 28)
  head.writeUInt32LE(pcm.length, 40)
  return Buffer.concat([head, pcm])
}

const FRAMES_TO_BEGIN = 3
const PAUSE_MS = 700
const LONGEST_TURN_MS = 8000

/** Finds spoken turns in the microphone's frames. It counts their length rather than the clock, which a bad line bends. */
export class Ear {
  private voicedFrames = 0
  private turn: { lengthMs: number; pauseMs: number } | null = null

  get hearsSpeech(): boolean {
    return this.turn !== null
  }

  hear(frame: Int16Array): 'began' | 'ended' | null {
    const frameMs = (frame.length / INPUT_RATE_HZ) * 1000
    this.voicedFrames = isVoiced(frame) ? this.voicedFrames + 1 : 0
    if (!this.turn) {
      if (this.voicedFrames < FRAMES_TO_BEGIN) return null
      this.turn = { lengthMs: 0, pauseMs: 0 }
      return 'began'
    }
    this.turn.lengthMs += frameMs
    this.turn.pauseMs = this.voicedFrames ? 0 : this.turn.pauseMs + frameMs
    if (this.turn.pauseMs < PAUSE_MS && this.turn.lengthMs < LONGEST_TURN_MS) return null
    this.turn = null
    this.voicedFrames = 0
    return 'ended'
  }
}
