// What the phone app plays, and for how long the microphone may hear it.
import type { LiveCallPlugin } from '@/core/device/call-plugin'
import { toBase64 } from '@/core/rules/bytes'
import { bytesToPcm16, pcm16ToBytes } from '../audio/pcm'
import { UtteranceQueue } from '../audio/playback'
import { type Beeps, CONNECTED_TONE, RINGBACK_TONE, Tones } from '../audio/tones'
import { tolerate } from '../failures'
import { type EchoGate, pcm16LevelDb } from './echo-gate'
import { RINGTONE_SECONDS, type RingtoneName, synthesizeRingtone } from './ringtones'
import { beepSequencePcm, connectCuePcm, tonePcm } from './tone-samples'

const TONE_QUIET_MS = 400
const FIRST_GUARD_LEAD_MS = 350

export interface SpeakerConfig {
  plugin: LiveCallPlugin
  outputRateHz: number
  now(): number
  /** How long the microphone is silenced at the employee's first words, before the echo canceller has settled. */
  firstGuardMs: number
  ringback: RingtoneName | null
}

export class NativeSpeaker {
  running = false
  gate: EchoGate | null = null
  guarded = 0
  private seq = 0
  private toneEnd = 0
  private quietUntil = 0
  /** None until the first words. */
  private guardUntil: number | null = null

  constructor(readonly config: SpeakerConfig) {}

  /** Gives the id by which the app will say that it was heard. */
  playSpeech(utt: string, pcm: Uint8Array): number {
    const { now, firstGuardMs } = this.config
    this.guardUntil ??= firstGuardMs > 0 ? Math.max(now(), this.toneEnd) + FIRST_GUARD_LEAD_MS + firstGuardMs : 0
    this.gate?.scheduled(this.seq + 1, utt, bytesToPcm16(pcm), now())
    return this.play(utt, pcm, '[live] native audio did not take a chunk')
  }

  /** The microphone is kept silent for a tracked tone. */
  playTone(utt: string, samples: Int16Array, { tracked = true } = {}): void {
    const { now, outputRateHz } = this.config
    if (tracked) {
      this.toneEnd = Math.max(now(), this.toneEnd) + (samples.length / outputRateHz) * 1000
      this.quietUntil = Math.max(this.quietUntil, this.toneEnd + TONE_QUIET_MS)
      this.gate?.scheduled(this.seq + 1, utt, samples, now())
    }
    this.play(utt, pcm16ToBytes(samples))
  }

  stop(utt: string, complaint?: string) {
    this.gate?.stopped(utt, this.config.now())
    return tolerate(() => this.config.plugin.audioStopUtterance({ utt }), complaint)
  }

  stopTone(utt: string): void {
    this.toneEnd = Math.min(this.toneEnd, this.config.now())
    if (this.running) void this.stop(utt)
  }

  /** The platform's echo canceller starts again. */
  resetConvergence(): void {
    this.gate?.resetConvergence()
    this.guardUntil = null
  }

  /** Whether a frame of the microphone may hold our own sound. */
  mayEcho(frame: Int16Array, time: number): boolean {
    const isGated = this.gate?.pass(pcm16LevelDb(frame), time) === false
    const isGuarded = time < (this.guardUntil ?? 0)
    if (isGuarded) this.guarded++
    return isGated || isGuarded || this.config.now() < this.quietUntil
  }

  private play(utt: string, pcm: Uint8Array, complaint?: string): number {
    const id = ++this.seq
    void tolerate(() => this.config.plugin.audioPlay({ id, utt, pcm: toBase64(pcm) }), complaint)
    return id
  }
}

export class NativePlayback extends UtteranceQueue<number> {
  private readonly byId = new Map<number, () => void>()

  constructor(private readonly speaker: NativeSpeaker) {
    super()
  }

  played(id: number): void {
    const onHeard = this.byId.get(id)
    this.byId.delete(id)
    this.speaker.gate?.played(id, this.speaker.config.now())
    onHeard?.()
  }

  override finish(utt: string): void {
    const { running, config } = this.speaker
    if (running && !this.stopped.has(utt)) void tolerate(() => config.plugin.audioFinishUtterance?.({ utt }))
    super.finish(utt)
  }

  override reset(): void {
    const { running, gate, config } = this.speaker
    for (const held of [this.utterances, this.stopped, this.byId]) held.clear()
    gate?.stopped(null, config.now())
    if (running) void tolerate(() => config.plugin.audioReset())
  }

  protected override get canPlay(): boolean {
    return super.canPlay && this.speaker.running
  }

  protected play(utt: string, pcm: Uint8Array, onHeard: () => void): number {
    const id = this.speaker.playSpeech(utt, pcm)
    this.byId.set(id, onHeard)
    return id
  }

  protected async cut(utt: string, ids: number[]): Promise<number> {
    for (const id of ids) this.byId.delete(id)
    const answer = await this.speaker.stop(utt, '[live] native audio did not stop an utterance')
    return Math.max(0, Math.round(Number(answer?.playedMs) || 0))
  }
}

export class NativeTones extends Tones {
  private phrase: Int16Array | undefined

  constructor(private readonly speaker: NativeSpeaker) {
    super()
  }

  protected get canSound(): boolean {
    return this.speaker.running
  }

  protected ring(): number {
    const { ringback, outputRateHz } = this.speaker.config
    const { frequencies, onS, offS, gain } = RINGBACK_TONE
    this.phrase ??= ringback
      ? synthesizeRingtone(ringback, outputRateHz)
      : tonePcm(frequencies, onS, gain, outputRateHz)
    this.speaker.playTone(ringback ? '__prime' : '__ring', this.phrase, { tracked: !ringback })
    return ringback ? RINGTONE_SECONDS : onS + offS
  }

  protected silence(): void {
    this.speaker.stopTone(this.speaker.config.ringback ? '__prime' : '__ring')
  }

  protected beep(tone: Beeps): void {
    const { ringback, outputRateHz } = this.speaker.config
    if (ringback && tone === CONNECTED_TONE)
      this.speaker.playTone('__cue', connectCuePcm(outputRateHz), { tracked: false })
    else this.speaker.playTone('__tone', beepSequencePcm(tone, outputRateHz))
  }
}
