import type { PictureSource } from '@/core/api/live/call-wire'
import type { VideoSettings } from '@/core/api/live/live-calls'
import { stopTracks } from '../audio/microphone'
import type { LiveCallSession } from '../session/session'
import type { CallPhase } from '../session/snapshot'
import { FrameCapturer, videoFrameSource } from './frames'

const SOURCES = ['camera', 'screen'] as const
const otherThan = (source: PictureSource) => (source === 'camera' ? 'screen' : 'camera')

/** The one picture that a call shows, camera or screen, kept in step with the server. */
export class CallPictures {
  private running: { source: PictureSource; stream: MediaStream; capturer: FrameCapturer } | null = null
  /** The source that the running one took the place of. The server ends it by itself, unless it refuses the new one. */
  private replaced: PictureSource | null = null
  private lastPhase: CallPhase | null = null
  private closed = false

  constructor(readonly session: LiveCallSession) {}

  get isLive(): boolean {
    return !this.closed && this.session.getSnapshot().phase === 'live'
  }

  localOf(source: PictureSource) {
    return this.session.getSnapshot()[source].local
  }

  /** Takes the stream over, and ends whatever ran before. `onEnded`: the platform has ended its track. */
  capture(
    source: PictureSource,
    stream: MediaStream,
    track: MediaStreamTrack,
    settings: VideoSettings,
    onEnded: () => void,
  ) {
    const other = otherThan(source)
    this.release()
    if (this.localOf(other) !== 'off') {
      this.switchOff(other)
      this.replaced = other
    }
    const send = (jpeg: Uint8Array) => this.session.sendPicture(source, jpeg)
    const capturer = new FrameCapturer({
      track,
      source: videoFrameSource(stream),
      settings,
      send,
      onEnded,
      now: Date.now,
    })
    this.running = { source, stream, capturer }
    return capturer
  }

  /** Ends the capture of this source, or of any. */
  release(source?: PictureSource): void {
    if (!this.running || (source && source !== this.running.source)) return
    this.running.capturer.stop()
    stopTracks(this.running.stream)
    this.running = null
  }

  /** On this device only. `code` says why. */
  switchOff(source: PictureSource, code?: string): void {
    this.release(source)
    const off = { local: 'off', preview: null, ...(code && { notice: { code, at: Date.now() } }) } as const
    if (source === 'camera') this.session.setCamera(off)
    else this.session.setScreen({ ...off, picker: null })
  }

  /** On the server too. */
  stop(source: PictureSource, code?: string): void {
    const local = this.localOf(source)
    this.switchOff(source, code)
    if (local === 'starting' || local === 'on') this.session.pictureControl(source, false)
  }

  close(): void {
    this.closed = true
    for (const source of SOURCES) if (this.localOf(source) !== 'off') this.switchOff(source)
  }

  /** Runs after every snapshot, also those that it causes: each rule leaves its own condition. */
  sync(): void {
    const { phase } = this.session.getSnapshot()
    if (phase === 'live' && this.lastPhase !== 'live') this.running?.capturer.refresh()
    this.lastPhase = phase
    for (const source of SOURCES) this.follow(source)
  }

  private follow(source: PictureSource): void {
    const { local, server } = this.session.getSnapshot()[source]
    const { replaced } = this
    if (server === null || local === 'off' || local === 'choosing') return
    if (server !== 'on') {
      this.replaced = null
      this.switchOff(source, server === 'off' ? 'stopped_by_server' : `server_${server}`)
      if (replaced === otherThan(source) && server !== 'off') this.session.pictureControl(replaced, false)
    } else if (local === 'starting' && this.running?.source === source) {
      this.replaced = null
      if (source === 'camera') this.session.setCamera({ local: 'on' })
      else this.session.setScreen({ local: 'on' })
    }
  }
}
