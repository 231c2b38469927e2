import { afterEach, expect, test, vi } from 'vitest'
import { AudioResampler, floatToPcm16, PcmChunker } from './pcm'
import { WebPlaybackQueue } from './playback'
import { AudioWatchdog } from './watchdog'

afterEach(() => void vi.useRealTimers())

test.each([44_100, 48_000, 8000])('at %i Hz, blocks give the same samples as one long push, without drift', (rate) => {
  const speech = new Float32Array(rate * 10).map((_, index) => Math.sin(index / 20))
  const frames: Int16Array[] = []
  const [resampler, chunker] = [new AudioResampler(rate, 16_000), new PcmChunker(1600, (frame) => frames.push(frame))]
  for (let at = 0; at < speech.length; at += 128) chunker.push(resampler.push(speech.subarray(at, at + 128)))
  const whole = new AudioResampler(rate, 16_000).push(speech)
  expect([whole.length, frames.length]).toEqual([159_999, 99])
  expect(frames.at(-1)).toEqual(Int16Array.from(whole.subarray(98 * 1600, 99 * 1600), floatToPcm16))
})

test('samples are clipped, and a mute silences the rest of the frame', () => {
  const frames: number[][] = []
  const chunker = new PcmChunker(6, (frame) => frames.push([...frame]))
  chunker.push(Float32Array.of(1.5, -1, Number.NaN, 0.5))
  chunker.muted = true
  chunker.push(Float32Array.of(1, 1, 1))
  expect(frames).toEqual([[32767, -32768, 0, 16384, 0, 0]])
})

function player() {
  const sources: { at?: number; silenced?: boolean; onended?(): void }[] = []
  const context = {
    currentTime: 1,
    createBuffer: (_: number, length: number) => ({ getChannelData: () => new Float32Array(length) }),
    createBufferSource() {
      const source = { connect() {}, disconnect() {} }
      sources.push(source as never)
      return Object.assign(source, {
        start: (at: number) => Object.assign(source, { at: Math.round(at * 1000) }),
        stop: () => Object.assign(source, { silenced: true }),
      })
    },
  }
  const reports: unknown[] = []
  const queue = new WebPlaybackQueue(context as never, 1000)
  queue.events = {
    chunkPlayed: (ref) => reports.push(ref),
    utterancePlayed: (ref) => reports.push(`${ref} done`),
    utteranceStopped: (ref, playedMs) => reports.push(`${ref} ${playedMs}`),
  }
  const hear = (utterance: string, ...chunks: string[]) =>
    chunks.map((chunk) => queue.enqueue(utterance, chunk, new Uint8Array(400)))
  return { context, sources, reports, queue, hear }
}

test('pieces lie end to end whenever they arrive, and "done" waits for the last to be heard', () => {
  const { context, sources, reports, queue, hear } = player()
  hear('u', 'a')
  context.currentTime = 1.15
  hear('u', 'b')
  queue.finish('u')
  sources[0]?.onended?.()
  expect([sources.map(({ at }) => at), reports]).toEqual([[1010, 1210], ['a']])
  sources[1]?.onended?.()
  expect(reports).toEqual(['a', 'b', 'u done'])
})

test('a stop says how much was heard and frees the clock; a halt refuses each utterance once', async () => {
  const { context, sources, reports, queue, hear } = player()
  hear('u', 'a', 'b', 'c')
  context.currentTime = 1.26
  expect(queue.stop('u')).toBe(250)
  for (const source of sources) source.onended?.()
  hear('u', 'late')
  hear('v', 'd')
  expect(sources).toMatchObject([...Array(3).fill({ silenced: true }), { at: 1270 }])
  context.currentTime = 1.3
  await queue.halt()
  hear('w', 'e', 'f')
  expect(reports).toEqual(['v 30', 'w 0'])
})

test('the watchdog halts a graph that stays suspended, and gets a lost microphone back once the page shows', async () => {
  vi.useFakeTimers()
  const acts: string[] = []
  const device = <Fields extends object>(fields: Fields) => Object.assign(new EventTarget(), fields)
  const context = device({ state: 'running', resume: async () => {} })
  const page = device({ visibilityState: 'visible' })
  const track = device({ readyState: 'live', muted: false })
  async function change(target: EventTarget, fields: object, event: string, thenMs: number) {
    Object.assign(target, fields).dispatchEvent(new Event(event))
    await vi.advanceTimersByTimeAsync(thenMs)
  }
  const deps = {
    report() {},
    haltPlayback: () => acts.push('halt'),
    resumePlayback: () => acts.push('resume'),
    checkLine: () => acts.push('check'),
    reacquireMic: async () => (acts.push('microphone') ? device({ readyState: 'live', muted: false }) : null),
  }
  const watchdog = new AudioWatchdog({ context, page, ...deps }, track)
  watchdog.start()

  for (const suspendedMs of [900, 1000]) {
    await change(context, { state: 'suspended' }, 'statechange', suspendedMs)
    await change(context, { state: 'running' }, 'statechange', 200)
  }
  await change(track, { muted: true }, 'mute', 1400)
  await change(track, { muted: false }, 'unmute', 200)
  await change(page, { visibilityState: 'hidden' }, 'visibilitychange', 0)
  await change(track, { readyState: 'ended' }, 'ended', 2000)
  expect(acts).toEqual(['halt', 'resume'])
  await change(page, { visibilityState: 'visible' }, 'visibilitychange', 0)
  expect([acts.slice(2), watchdog.snapshot().micTrack]).toEqual([['check', 'microphone'], 'live'])
})
