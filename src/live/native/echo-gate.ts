// Silences the microphone while what it hears could be the employee's own voice, back from the loudspeaker.
// Times are the wall clock's milliseconds, like the app's; levels are dBFS.
import { rootMeanSquare } from '@/core/rules/live/call-wire'

/** The app gets these too, under the same names. */
export const ECHO_GATE_PARAMS = {
  leadMs: 60,
  tailMs: 300,
  lookBackMs: 300,
  lookAheadMs: 100,
  /** The loss from loudspeaker to microphone, once the echo canceller has settled. */
  erlDb: -16,
  startErlDb: -4,
  startMs: 1200,
  pauseMs: 1500,
  marginDb: 4,
  holdMs: 600,
  frameMs: 100,
  startFirstOnly: 0,
}
export type EchoGateParams = typeof ECHO_GATE_PARAMS
export const ECHO_GATE_AFTER_AEC_PARAMS: EchoGateParams = { ...ECHO_GATE_PARAMS, erlDb: -18, holdMs: 350 }

/** Begins the names of the client's own tones. */
const TONE_PREFIX = '__'
const KEPT_MS = 5000

export function pcm16LevelDb(samples: Int16Array): number {
  const level = rootMeanSquare(samples)
  return level ? 20 * Math.log10(level / 32768) : -200
}

export class EchoGate {
  readonly stats = { gated: 0, opens: 0 }
  private spans: { id: number; utt: string; start: number; end: number; db: number }[] = []
  private openUntil = 0
  private resumedAt = -Infinity
  private lastEnd = -Infinity
  private firstSpeechAt = -Infinity

  constructor(
    private readonly rateHz: number,
    private readonly params = ECHO_GATE_PARAMS,
  ) {}

  scheduled(id: number, utt: string, samples: Int16Array, now: number): void {
    const { leadMs, pauseMs, tailMs, lookBackMs } = this.params
    const start = Math.max(now + leadMs, this.spans.at(-1)?.end ?? -Infinity)
    if (start - this.lastEnd >= pauseMs) this.resumedAt = start
    if (this.firstSpeechAt === -Infinity && !utt.startsWith(TONE_PREFIX)) this.firstSpeechAt = start
    this.lastEnd = start + (samples.length / this.rateHz) * 1000
    this.spans = this.spans.filter(({ end }) => end >= now - tailMs - lookBackMs - KEPT_MS)
    this.spans.push({ id, utt, start, end: this.lastEnd, db: pcm16LevelDb(samples) })
  }

  played(id: number, now: number): void {
    const index = this.spans.findIndex((span) => span.id === id)
    const heard = this.spans[index]
    if (!heard) return
    const shift = now - heard.end
    for (const span of this.spans.slice(index)) {
      span.start += shift
      span.end += shift
      this.lastEnd = span.end
    }
  }

  /** `null` for everything. */
  stopped(utt: string | null, now: number): void {
    this.spans = this.spans.flatMap((span) => {
      if (utt !== null && span.utt !== utt) return span
      return span.start >= now ? [] : { ...span, end: Math.min(span.end, now) }
    })
    this.lastEnd = Math.max(...this.spans.map(({ end }) => end))
  }

  resetConvergence(): void {
    this.openUntil = 0
    this.resumedAt = this.lastEnd = this.firstSpeechAt = -Infinity
  }

  pass(levelDb: number, time: number): boolean {
    const p = this.params
    const sounding = this.spans.filter(
      ({ start, end }) => start <= time + p.lookAheadMs && end + p.tailMs >= time - p.frameMs - p.lookBackMs,
    )
    if (sounding.length === 0) return true
    const isOpen = time < this.openUntil
    const isSettling =
      !isOpen && time - (p.startFirstOnly ? this.firstSpeechAt : this.resumedAt) < p.startMs + p.frameMs
    const echoDb = Math.max(...sounding.map(({ db }) => db)) + (isSettling ? p.startErlDb : p.erlDb)
    const isSpeech = levelDb > echoDb + p.marginDb
    if (isSpeech) this.openUntil = time + p.holdMs
    if (!isOpen) this.stats[isSpeech ? 'opens' : 'gated']++
    return isOpen || isSpeech
  }
}
