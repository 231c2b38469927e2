import { afterEach, expect, test, vi } from 'vitest'
import { FrameCapturer } from './frames'

afterEach(() => void vi.useRealTimers())

test('a picture goes out when it changes, after 5 s, and when the last was refused; one too large is tried smaller', async () => {
  vi.useFakeTimers({ now: 0 })
  const scene = { brightness: 100, bytesAtFullQuality: 1000, taken: false }
  const sent: string[] = []
  const track = Object.assign(new EventTarget(), { stop: vi.fn() })
  const capturer = new FrameCapturer({
    track: track as never,
    settings: { maxLongSide: 1280, jpegQuality: 0.6, intervalMs: 1000, maxFrameBytes: 1000 },
    source: {
      size: () => ({ width: 1920, height: 1080 }),
      signature: () => Uint8Array.of(scene.brightness),
      encode: async (_width, _height, quality) => new Uint8Array(Math.round(scene.bytesAtFullQuality * quality)),
      dispose() {},
    },
    send: (jpeg) => scene.taken && sent.push(`${Date.now()} ms: ${jpeg.length}`) > 0,
    onEnded: () => sent.push('ended'),
    now: () => Date.now(),
  })
  const show = (change: Partial<typeof scene>, milliseconds: number) =>
    Object.assign(scene, change) && vi.advanceTimersByTimeAsync(milliseconds)

  capturer.start()
  await show({}, 500)
  await show({ taken: true }, 1000)
  await show({ brightness: 112 }, 5000)
  await show({ brightness: 125, bytesAtFullQuality: 2000 }, 1000)
  await show({ brightness: 0, bytesAtFullQuality: 9000 }, 1000)
  track.dispatchEvent(new Event('ended'))
  expect(sent).toEqual(['1000 ms: 600', '6000 ms: 600', '7000 ms: 720', 'ended'])
  expect([capturer.counts.tooLarge, track.stop.mock.calls.length, vi.getTimerCount()]).toEqual([1, 1, 0])
})
