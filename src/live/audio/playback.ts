import { clamp } from '@/core/rules/values'
import { tolerate } from '../failures'
import { pcm16ToFloats } from './pcm'

const PLAYBACK_LEAD_S = 0.01

export interface PlaybackEvents {
  chunkPlayed(chunkRef: string): void
  utterancePlayed(utteranceRef: string): void
  utteranceStopped(utteranceRef: string, playedMs: number): void
}

export interface CallPlayback {
  enqueue(utteranceRef: string, chunkRef: string | null, pcm: Uint8Array): void
  /** No more chunks will come. */
  finish(utteranceRef: string): void
  /** Gives the milliseconds that were heard, and reports nothing. */
  stop(utteranceRef: string): number | Promise<number>
  /** Drops everything, without reports. */
  reset(): void
  halt(): void
  resume(): void
}

/** What has been heard of which utterance, whoever makes the sound. */
export abstract class UtteranceQueue<Chunk> implements CallPlayback {
  events: PlaybackEvents | null = null
  protected readonly utterances = new Map<string, { chunks: Chunk[]; unheard: number; finished: boolean }>()
  protected readonly stopped = new Set<string>()
  private halted = false

  protected abstract play(utteranceRef: string, pcm: Uint8Array, onHeard: () => void): Chunk
  /** Silences the chunks of an utterance that is no longer held; gives the milliseconds that were heard. */
  protected abstract cut(utteranceRef: string, chunks: Chunk[]): number | Promise<number>

  protected get canPlay(): boolean {
    return !this.halted
  }

  enqueue(utteranceRef: string, chunkRef: string | null, pcm: Uint8Array) {
    if (this.stopped.has(utteranceRef)) return
    if (!this.canPlay) {
      this.stopped.add(utteranceRef)
      return this.events?.utteranceStopped(utteranceRef, 0)
    }
    const utterance = this.utterances.get(utteranceRef) ?? { chunks: [], unheard: 0, finished: false }
    this.utterances.set(utteranceRef, utterance)
    utterance.unheard++
    const onHeard = () => {
      if (this.utterances.get(utteranceRef) !== utterance) return
      utterance.unheard--
      if (chunkRef !== null) this.events?.chunkPlayed(chunkRef)
      this.maybeDone(utteranceRef)
    }
    if (pcm.length < 2) onHeard()
    else utterance.chunks.push(this.play(utteranceRef, pcm, onHeard))
  }

  finish(utteranceRef: string): void {
    if (this.stopped.has(utteranceRef)) return
    const utterance = this.utterances.get(utteranceRef)
    if (utterance) utterance.finished = true
    this.maybeDone(utteranceRef)
  }

  stop(utteranceRef: string): number | Promise<number> {
    const utterance = this.utterances.get(utteranceRef)
    this.stopped.add(utteranceRef)
    this.utterances.delete(utteranceRef)
    return utterance ? this.cut(utteranceRef, utterance.chunks) : 0
  }

  halt(): void {
    this.halted = true
    for (const ref of [...this.utterances.keys()])
      void Promise.resolve(this.stop(ref)).then((playedMs) => this.events?.utteranceStopped(ref, playedMs))
  }

  resume(): void {
    this.halted = false
  }

  reset(): void {
    for (const ref of [...this.utterances.keys()]) void this.stop(ref)
    this.stopped.clear()
  }

  private maybeDone(utteranceRef: string): void {
    const utterance = this.utterances.get(utteranceRef)
    if (utterance && (!utterance.finished || utterance.unheard > 0)) return
    this.utterances.delete(utteranceRef)
    this.events?.utterancePlayed(utteranceRef)
  }
}

interface Sound {
  source: AudioBufferSourceNode
  /** In seconds of the audio clock. */
  start: number
  duration: number
}

/** Lays chunks end to end on the audio clock. Played as they arrive, they would click at every seam. */
export class WebPlaybackQueue extends UtteranceQueue<Sound> {
  private tail = 0

  constructor(
    private readonly context: AudioContext,
    private readonly sampleRateHz: number,
  ) {
    super()
  }

  protected play(_utteranceRef: string, pcm: Uint8Array, onHeard: () => void): Sound {
    const { context } = this
    const samples = pcm16ToFloats(pcm)
    const source = context.createBufferSource()
    const buffer = context.createBuffer(1, samples.length, this.sampleRateHz)
    buffer.getChannelData(0).set(samples)
    source.buffer = buffer
    source.connect(context.destination)
    source.onended = () => {
      source.disconnect()
      onHeard()
    }
    const start = Math.max(this.tail, context.currentTime + PLAYBACK_LEAD_S)
    const duration = samples.length / this.sampleRateHz
    this.tail = start + duration
    source.start(start)
    return { source, start, duration }
  }

  protected cut(_utteranceRef: string, sounds: Sound[]): number {
    const now = this.context.currentTime
    for (const { source } of sounds) {
      void tolerate(() => source.stop())
      source.disconnect()
    }
    const kept = [...this.utterances.values()].flatMap(({ chunks }) => chunks)
    this.tail = Math.max(0, ...kept.map(({ start, duration }) => start + duration))
    return Math.round(sounds.reduce((heard, { start, duration }) => heard + clamp(now - start, 0, duration), 0) * 1000)
  }
}
