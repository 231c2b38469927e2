// Two seconds of music in place of the ringback. It covers the whole band, so that the echo canceller has settled
// by the time the employee speaks.
import { rootMeanSquare } from '@/core/rules/live/call-wire'
import { oneOf } from '@/core/rules/values'
import { floatToPcm16 } from '../audio/pcm'
import { sine } from './tone-samples'

export const RINGTONE_NAMES = ['bells', 'marimba', 'chord', 'bells_body', 'bells_chord'] as const
export type RingtoneName = (typeof RINGTONE_NAMES)[number]
export const asRingtoneName = (value: unknown) => oneOf(RINGTONE_NAMES, value, null)

export const RINGTONE_SECONDS = 2
const RINGTONE_TARGET_RMS = 0.032
const RINGTONE_PEAK_LIMIT = 0.5
const RINGTONE_NOISE_RMS = { marimba: 0.0018, chord: 0.0018, bells: 0, bells_body: 0, bells_chord: 0 }

type Partials = [ratio: number, amplitude: number, decaySeconds: number][]
type Melody = [atSeconds: number, midi: number, gain: number][]

// biome-ignore format: a table
const MARIMBA_PARTIALS: Partials = [[1, 1, 0.42], [3.93, 0.32, 0.16], [9.2, 0.12, 0.06], [2, 0.08, 0.25]]
// biome-ignore format: a table
const BELL_PARTIALS: Partials = [[1, 1, 0.55], [2.76, 0.45, 0.3], [5.4, 0.22, 0.16], [8.93, 0.1, 0.09], [0.5, 0.25, 0.6]]
// biome-ignore format: a table
const BODY_PARTIALS: Partials = [[0.25, 0.55, 0.16], [0.125, 0.45, 0.2], [0.375, 0.2, 0.1]]
// biome-ignore format: a bar a line
const MARIMBA_MELODY: Melody = [
  [0, 55, 0.8], [0.18, 67, 0.7], [0.36, 71, 0.6], [0.54, 74, 0.6],
  [1, 57, 0.8], [1.18, 69, 0.7], [1.36, 73, 0.6], [1.54, 76, 0.6],
]
// biome-ignore format: a bar a line
const BELL_MELODY: Melody = [
  [0, 76, 0.7], [0.3, 79, 0.6], [0.6, 84, 0.55],
  [1, 74, 0.7], [1.3, 77, 0.6], [1.6, 81, 0.5],
]
// biome-ignore format: a table
const BELL_CHORDS = [[48, 55, 60], [50, 57, 62]]
// biome-ignore format: a table
const PAD_CHORDS = [[48, 60, 64, 67, 71], [48, 60, 65, 69, 72]]

const midiToHz = (midi: number) => 440 * 2 ** ((midi - 69) / 12)

function add(buffer: Float32Array, first: number, count: number, sampleAt: (index: number) => number): void {
  const end = Math.min(buffer.length, first + count)
  for (let at = first; at < end; at++) buffer[at] = (buffer[at] ?? 0) + sampleAt(at - first)
}

function addStruckNotes(buffer: Float32Array, rate: number, melody: Melody, partials: Partials): void {
  for (const [at, midi, gain] of melody) {
    for (const [ratio, amplitude, decay] of partials) {
      const frequency = midiToHz(midi) * ratio
      if (frequency >= rate / 2 - 200) continue
      add(buffer, Math.round(at * rate), Math.round(decay * 6 * rate), (index) => {
        const time = index / rate
        return gain * amplitude * Math.min(1, time / 0.004) * Math.exp(-time / decay) * sine(frequency, time)
      })
    }
  }
}

type Harmonic = (frequency: number, harmonic: number, midi: number, time: number) => number

/** Each chord swells and fades in its own share of the buffer. */
function addChords(
  buffer: Float32Array,
  rate: number,
  chords: number[][],
  belowHz: number,
  most: number,
  of: Harmonic,
) {
  const length = Math.floor(buffer.length / chords.length)
  const swell = new Float32Array(length).map((_, index) => Math.sin((Math.PI * index) / length) ** 2)
  for (const [place, chord] of chords.entries()) {
    for (const midi of chord) {
      const base = midiToHz(midi)
      for (let harmonic = 1; harmonic <= most && harmonic * base < belowHz; harmonic++) {
        add(
          buffer,
          place * length,
          length,
          (index) => (swell[index] ?? 0) * of(base * harmonic, harmonic, midi, index / rate),
        )
      }
    }
  }
}

const addPadChords = (buffer: Float32Array, rate: number) =>
  addChords(
    buffer,
    rate,
    BELL_CHORDS,
    6000,
    8,
    (frequency, harmonic, _, time) => (0.09 / harmonic ** 1.6) * sine(frequency, time),
  )

const addChordPad = (buffer: Float32Array, rate: number) =>
  addChords(buffer, rate, PAD_CHORDS, 7200, Infinity, (frequency, harmonic, midi, time) => {
    const tremolo = 1 + 0.08 * sine(5, time, harmonic)
    return (0.25 / harmonic ** 1.15) * tremolo * sine(frequency, time, 1.7 * harmonic + midi)
  })

const loudness = (buffer: Float32Array) => rootMeanSquare(buffer) || 1

function compose(name: RingtoneName, rate: number): Float32Array {
  const buffer = new Float32Array(Math.round(RINGTONE_SECONDS * rate))
  if (name === 'marimba') addStruckNotes(buffer, rate, MARIMBA_MELODY, MARIMBA_PARTIALS)
  else if (name === 'chord') addChordPad(buffer, rate)
  else addStruckNotes(buffer, rate, BELL_MELODY, BELL_PARTIALS)
  if (name === 'bells') addPadChords(buffer, rate)
  if (name === 'bells_body') addStruckNotes(buffer, rate, BELL_MELODY, BODY_PARTIALS)
  if (name !== 'bells_chord') return buffer
  const pad = compose('chord', rate)
  const share = (0.45 * loudness(buffer)) / loudness(pad)
  return buffer.map((sample, index) => sample + share * (pad[index] ?? 0))
}

/** White noise from a fixed seed, between 150 and 7000 Hz. */
function noiseBed(length: number, rate: number): Float32Array {
  const pole = (hertz: number) => 1 - Math.exp((-2 * Math.PI * hertz) / rate)
  const [high, low] = [pole(7000), pole(150)]
  let [state, smoothed, drift] = [4242, 0, 0]
  return new Float32Array(length).map(() => {
    state = (state * 16807) % 2147483647
    smoothed += high * ((state / 2147483647) * 2 - 1 - smoothed)
    drift += low * (smoothed - drift)
    return smoothed - drift
  })
}

export function synthesizeRingtone(name: RingtoneName, rate: number): Int16Array {
  const raw = compose(name, rate)
  const mean = raw.reduce((sum, sample) => sum + sample, 0) / raw.length
  const fade = Math.round(0.03 * rate)
  const music = raw.map((sample, index) => (sample - mean) * Math.min(1, (raw.length - 1 - index) / fade))
  const peak = music.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0) || 1
  const scale = Math.min(RINGTONE_TARGET_RMS / loudness(music), RINGTONE_PEAK_LIMIT / peak)
  const noise = noiseBed(music.length, rate)
  const noiseScale = RINGTONE_NOISE_RMS[name] / loudness(noise)
  return Int16Array.from(music, (sample, index) => floatToPcm16(sample * scale + (noise[index] ?? 0) * noiseScale))
}
