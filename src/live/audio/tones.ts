import { tolerate } from '../failures'
import { NamedTimers } from '../timers'

export const RINGBACK_TONE = { frequencies: [440, 480], onS: 1, offS: 3, gain: 0.05 }
export const CONNECTED_TONE = { beeps: [660, 880], beepS: 0.09, gapS: 0.04, gain: 0.06 }
const HUNG_UP_TONE = { beeps: [620, 440], beepS: 0.14, gapS: 0.06, gain: 0.06 }
const TONE_RAMP_S = 0.025
const TONE_LEAD_S = 0.02
/** How long the audio must stay open for the last beep to be heard. */
const HUNG_UP_TONE_MS = 391

export type Beeps = typeof CONNECTED_TONE

export const rampOf = (seconds: number) => Math.min(TONE_RAMP_S, seconds / 3)

/** Which tone sounds when, whoever makes the sound. */
export abstract class Tones {
  private stage: 'dialling' | 'connected' | 'hungUp' = 'dialling'
  private started = false
  private readonly timers = new NamedTimers<'ring'>()

  protected abstract readonly canSound: boolean
  /** Gives the seconds until the next ring. */
  protected abstract ring(): number
  protected abstract silence(): void
  protected abstract beep(tone: Beeps): void

  startRingback(): void {
    if (!this.canSound || this.stage !== 'dialling' || this.timers.has('ring')) return
    this.started = true
    this.timers.every('ring', this.ring() * 1000, () => this.ring())
  }

  stopRingback(): void {
    if (this.timers.has('ring')) this.silence()
    this.timers.cancel('ring')
  }

  connected(): void {
    this.stopRingback()
    if (!this.canSound || this.stage !== 'dialling') return
    this.stage = 'connected'
    this.started = true
    this.beep(CONNECTED_TONE)
  }

  /** Gives the milliseconds to wait before the audio is closed. */
  hungUp(): number {
    this.stopRingback()
    const sounds = this.canSound && this.started && this.stage !== 'hungUp'
    this.stage = 'hungUp'
    if (sounds) this.beep(HUNG_UP_TONE)
    return sounds ? HUNG_UP_TONE_MS : 0
  }
}

export class CallTones extends Tones {
  protected readonly canSound = true
  private readonly voices = new Map<GainNode, OscillatorNode[]>()

  constructor(private readonly context: AudioContext) {
    super()
  }

  protected ring(): number {
    const { frequencies, onS, offS, gain } = RINGBACK_TONE
    void tolerate(() => this.voice(frequencies, 0, onS, gain))
    return onS + offS
  }

  protected beep({ beeps, beepS, gapS, gain }: Beeps): void {
    for (const [index, frequency] of beeps.entries())
      void tolerate(() => this.voice([frequency], index * (beepS + gapS), beepS, gain))
  }

  protected silence(): void {
    const now = this.context.currentTime
    for (const [{ gain }, oscillators] of this.voices) {
      void tolerate(() => {
        gain
          .cancelScheduledValues(now)
          .setValueAtTime(gain.value, now)
          .linearRampToValueAtTime(0, now + 0.015)
        for (const oscillator of oscillators) oscillator.stop(now + 0.02)
      })
    }
    this.voices.clear()
  }

  private voice(frequencies: number[], delay: number, seconds: number, gain: number): void {
    const { context } = this
    const start = context.currentTime + TONE_LEAD_S + delay
    const [end, ramp, level] = [start + seconds, rampOf(seconds), gain / frequencies.length]
    const stage = context.createGain()
    stage.gain.value = 0
    stage.gain.setValueAtTime(0, start).linearRampToValueAtTime(level, start + ramp)
    stage.gain.setValueAtTime(level, end - ramp).linearRampToValueAtTime(0, end)
    stage.connect(context.destination)
    const oscillators = frequencies.map((frequency) => {
      const oscillator = context.createOscillator()
      oscillator.frequency.value = frequency
      oscillator.connect(stage)
      oscillator.onended = () => {
        stage.disconnect()
        this.voices.delete(stage)
      }
      oscillator.start(start)
      oscillator.stop(end + 0.01)
      return oscillator
    })
    this.voices.set(stage, oscillators)
  }
}
