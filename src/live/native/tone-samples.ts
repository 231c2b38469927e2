// The phone app plays PCM only, so its tones are computed here.
import { floatToPcm16 } from '../audio/pcm'
import { type Beeps, rampOf } from '../audio/tones'

const CONNECT_CUE_MS = 120

export const sine = (frequency: number, seconds: number, phase = 0) =>
  Math.sin(2 * Math.PI * frequency * seconds + phase)

export function tonePcm(frequencies: number[], seconds: number, gain: number, rate: number): Int16Array {
  const [count, ramp] = [Math.round(seconds * rate), rampOf(seconds) * rate]
  return new Int16Array(count).map((_, index) => {
    const level = (gain / frequencies.length) * Math.min(1, index / ramp, (count - 1 - index) / ramp)
    return floatToPcm16(level * frequencies.reduce((sum, frequency) => sum + sine(frequency, index / rate), 0))
  })
}

export const beepSequencePcm = ({ beeps, beepS, gapS, gain }: Beeps, rate: number) =>
  Int16Array.from(
    beeps.flatMap((frequency, index) => [
      ...new Int16Array(index ? Math.round(gapS * rate) : 0),
      ...tonePcm([frequency], beepS, gain, rate),
    ]),
  )

export const connectCuePcm = (rate: number) =>
  new Int16Array(Math.round((CONNECT_CUE_MS / 1000) * rate)).map((_, index) => {
    const time = index / rate
    const level = 0.05 * Math.min(1, time / 0.005) * Math.exp(-time / 0.035)
    return floatToPcm16(level * (sine(880, time) + 0.35 * sine(1760, time)))
  })
