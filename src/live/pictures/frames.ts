// One JPEG at each interval, and only when the picture has changed.
import type { LiveConfig, VideoSettings } from '@/core/api/live/live-calls'
import type { Timers } from '@/core/backoff-poller'
import { isFiniteNumber } from '@/core/rules/values'
import { tolerate } from '../failures'
import { NamedTimers } from '../timers'

const SIGNATURE_WIDTH = 48
const SIGNATURE_HEIGHT = 27
const SIGNATURE_THRESHOLD = 12
const UNCHANGED_RESEND_MS = 5000
const RETRY_QUALITY_FACTOR = 0.6
const MIN_RETRY_QUALITY = 0.3
const DEFAULT_MAX_FRAME_BYTES = 614_400

const isWithin = (value: unknown, min: number, max: number): value is number =>
  isFiniteNumber(value) && value >= min && value <= max

function normalizeVideoSettings({ video }: LiveConfig): VideoSettings | null {
  const { maxLongSide, jpegQuality, intervalMs, maxFrameBytes: most } = video ?? {}
  if (!isWithin(maxLongSide, 64, 4096) || !isWithin(jpegQuality, 0.05, 1) || !isWithin(intervalMs, 100, 60_000))
    return null
  const maxFrameBytes = isWithin(most, 1024, 2 ** 24) ? most : DEFAULT_MAX_FRAME_BYTES
  return { maxLongSide, jpegQuality, intervalMs, maxFrameBytes }
}

export const screenVideoSettings = (config: LiveConfig) =>
  config.capabilities?.vision ? normalizeVideoSettings(config) : null
export const cameraVideoSettings = (config: LiveConfig) =>
  config.capabilities?.camera === true ? normalizeVideoSettings(config) : null

function fitLongSide(width: number, height: number, maxLongSide: number) {
  const scale = Math.min(1, maxLongSide / Math.max(width, height))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

function signatureChanged(previous: Uint8Array | null, next: Uint8Array | null): boolean {
  if (!previous || previous.length !== next?.length) return true
  return previous.some((brightness, index) => Math.abs(brightness - (next[index] ?? 0)) > SIGNATURE_THRESHOLD)
}

interface FrameSource {
  /** None while there is no picture yet. */
  size(): { width: number; height: number } | null
  encode(width: number, height: number, quality: number): Promise<Uint8Array | null>
  /** A grey thumbnail. */
  signature(): Uint8Array | null
  dispose(): void
}

export function videoFrameSource(stream: MediaStream): FrameSource {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, srcObject: stream })
  const [picture, thumbnail] = [document.createElement('canvas'), document.createElement('canvas')]
  void tolerate(() => video.play())

  function draw(canvas: HTMLCanvasElement, width: number, height: number) {
    const context = Object.assign(canvas, { width, height }).getContext('2d', {
      willReadFrequently: canvas === thumbnail,
    })
    context?.drawImage(video, 0, 0, width, height)
    return context
  }

  return {
    size() {
      const { videoWidth: width, videoHeight: height, readyState } = video
      return readyState >= video.HAVE_CURRENT_DATA && width && height ? { width, height } : null
    },
    async encode(width, height, quality) {
      if (!draw(picture, width, height)) return null
      const jpeg = await new Promise<Blob | null>((resolve) => picture.toBlob(resolve, 'image/jpeg', quality))
      return jpeg && new Uint8Array(await jpeg.arrayBuffer())
    },
    signature() {
      try {
        const [width, height] = [SIGNATURE_WIDTH, SIGNATURE_HEIGHT]
        const pixels = draw(thumbnail, width, height)?.getImageData(0, 0, width, height).data
        if (!pixels) return null
        return new Uint8Array(width * height).map((_, index) => {
          const [red = 0, green = 0, blue = 0] = pixels.subarray(index * 4, index * 4 + 3)
          return (red * 77 + green * 150 + blue * 29) >> 8
        })
      } catch {
        return null
      }
    },
    dispose() {
      video.pause()
      Object.assign(video, { srcObject: null })
      picture.width = thumbnail.width = 0
    },
  }
}

interface CapturerDeps {
  track: MediaStreamTrack
  source: FrameSource
  settings: VideoSettings
  /** Whether the frame went out. */
  send(jpeg: Uint8Array): boolean
  onEnded(): void
  timers?: Timers
  now(): number
}

type Outcome = 'sent' | 'skipped' | 'paused' | 'tooLarge' | 'failed'

export class FrameCapturer {
  readonly counts: Record<Outcome, number> = { sent: 0, skipped: 0, paused: 0, tooLarge: 0, failed: 0 }
  private readonly timers: NamedTimers<'tick'>
  private lastSent: { signature: Uint8Array | null; at: number } | null = null
  private stopped = false

  constructor(private readonly deps: CapturerDeps) {
    this.timers = new NamedTimers(deps.timers)
  }

  start(): void {
    if (this.stopped) return
    this.deps.track.addEventListener('ended', this.ended)
    if (this.deps.track.readyState === 'ended') this.ended()
    else this.timers.after('tick', 0, () => this.tick())
  }

  stop(): void {
    if (this.stopped) return
    this.stopped = true
    this.timers.cancelAll()
    this.deps.track.removeEventListener('ended', this.ended)
    this.deps.track.stop()
    void tolerate(() => this.deps.source.dispose())
  }

  /** The next picture goes out even if it hasn't changed. */
  refresh(): void {
    this.lastSent = null
  }

  private readonly ended = () => {
    this.stop()
    this.deps.onEnded()
  }

  private async tick(): Promise<void> {
    const { now, settings } = this.deps
    const began = now()
    const outcome = await this.capture().catch(() => 'failed' as const)
    if (outcome) this.counts[outcome]++
    if (!this.stopped) this.timers.after('tick', Math.max(0, settings.intervalMs - (now() - began)), () => this.tick())
  }

  private async capture(): Promise<Outcome | null> {
    const { track, source, settings, send, now } = this.deps
    if (track.muted) return 'paused'
    const size = source.size()
    if (!size) return null
    const [signature, at, last] = [source.signature(), now(), this.lastSent]
    if (last && at - last.at < UNCHANGED_RESEND_MS && !signatureChanged(last.signature, signature)) return 'skipped'

    const { width, height } = fitLongSide(size.width, size.height, settings.maxLongSide)
    const { jpegQuality, maxFrameBytes } = settings
    for (const quality of [jpegQuality, Math.max(MIN_RETRY_QUALITY, jpegQuality * RETRY_QUALITY_FACTOR)]) {
      const jpeg = await source.encode(width, height, quality)
      if (this.stopped) return null
      if (jpeg && jpeg.length > maxFrameBytes) continue
      if (!jpeg?.length || !send(jpeg)) return 'failed'
      this.lastSent = { signature, at }
      return 'sent'
    }
    return 'tooLarge'
  }
}
