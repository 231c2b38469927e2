// Phones suspend a page's audio and take its microphone away, for an incoming call or a locked screen.
import type { ClientAudioState } from '@/core/api/live/call-wire'
import type { Timers } from '@/core/backoff-poller'
import { oneOf } from '@/core/rules/values'
import { invoke, tolerate } from '../failures'
import { NamedTimers } from '../timers'

const AUDIO_HALT_AFTER_MS = 1000
const MIC_REACQUIRE_AFTER_MS = 1500

export type WatchedTrack = EventTarget & { readonly readyState: string; readonly muted: boolean }

interface WatchdogDeps {
  context: EventTarget & { readonly state: string; resume(): Promise<unknown> }
  page: EventTarget & { readonly visibilityState: string }
  timers?: Timers
  report(state: ClientAudioState): void
  haltPlayback(): void
  resumePlayback(): void
  checkLine(): void
  reacquireMic(): Promise<WatchedTrack | null>
}

const TRACK_EVENTS = ['ended', 'mute', 'unmute']

export class AudioWatchdog {
  private readonly timers: NamedTimers<'halt' | 'microphone'>
  private halted = false
  private reacquiring = false
  private stopped = false
  private reported = ''

  constructor(
    private readonly deps: WatchdogDeps,
    private track: WatchedTrack | null,
  ) {
    this.timers = new NamedTimers(deps.timers)
  }

  start(): void {
    this.deps.context.addEventListener('statechange', this.onGraphChange)
    this.deps.page.addEventListener('visibilitychange', this.onPageChange)
    this.watch(this.track)
    this.report()
    if (this.isStalled) this.armHalt()
  }

  stop(): void {
    this.stopped = true
    this.deps.context.removeEventListener('statechange', this.onGraphChange)
    this.deps.page.removeEventListener('visibilitychange', this.onPageChange)
    this.watch(null)
    this.timers.cancelAll()
  }

  snapshot(): ClientAudioState {
    const { track, deps } = this
    return {
      visible: deps.page.visibilityState !== 'hidden',
      audioContext: oneOf(['running', 'interrupted', 'closed'] as const, deps.context.state, 'suspended'),
      micTrack: !track || track.readyState === 'ended' ? 'ended' : track.muted ? 'muted' : 'live',
    }
  }

  private get isStalled(): boolean {
    return this.deps.context.state !== 'running' && this.deps.context.state !== 'closed'
  }

  private readonly onGraphChange = () => {
    if (this.isStalled) {
      this.armHalt()
      if (this.snapshot().visible) this.resumeGraph()
    } else if (this.deps.context.state === 'running') {
      this.timers.cancel('halt')
      if (this.halted) this.deps.resumePlayback()
      this.halted = false
    }
    this.report()
  }

  private readonly onPageChange = () => {
    if (this.snapshot().visible) {
      if (this.isStalled) this.resumeGraph()
      this.deps.checkLine()
    }
    this.checkMicrophone()
  }

  private readonly checkMicrophone = () => {
    this.report()
    this.timers.cancel('microphone')
    const { micTrack } = this.snapshot()
    if (micTrack === 'ended') void this.reacquire()
    else if (micTrack === 'muted') this.timers.after('microphone', MIC_REACQUIRE_AFTER_MS, () => this.reacquire())
  }

  private armHalt(): void {
    if (this.halted || this.timers.has('halt')) return
    this.timers.after('halt', AUDIO_HALT_AFTER_MS, () => {
      this.halted = this.deps.context.state !== 'running'
      if (this.halted) this.deps.haltPlayback()
    })
  }

  private resumeGraph(): void {
    invoke(() => this.deps.context.resume()).then(
      () => this.report(),
      () => console.warn('[live] audio context did not resume'),
    )
  }

  private async reacquire(): Promise<void> {
    if (this.reacquiring || !this.snapshot().visible) return
    this.reacquiring = true
    const track = await tolerate(this.deps.reacquireMic)
    this.reacquiring = false
    if (this.stopped) return
    if (track) this.watch(track)
    else console.warn('[live] the microphone could not be had again')
    this.report()
  }

  private watch(track: WatchedTrack | null): void {
    for (const name of TRACK_EVENTS) this.track?.removeEventListener(name, this.checkMicrophone)
    this.track = track
    for (const name of TRACK_EVENTS) track?.addEventListener(name, this.checkMicrophone)
  }

  private report(): void {
    const state = this.snapshot()
    const key = Object.values(state).join()
    if (this.stopped || key === this.reported) return
    this.reported = key
    this.deps.report(state)
  }
}
