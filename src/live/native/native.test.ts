import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { LiveCallPlugin } from '@/core/device/call-plugin'
import { toBase64 } from '@/core/rules/bytes'
import { pcm16ToBytes } from '../audio/pcm'
import { NativeAudioBridge } from './bridge'
import { EchoGate, pcm16LevelDb } from './echo-gate'
import { RINGTONE_NAMES, synthesizeRingtone } from './ringtones'
import { NativeSocketTransport } from './socket'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

function phoneApp(...failing: string[]) {
  const calls: string[] = []
  const listeners = new Map<string, (event: object) => void>()
  const operation = (_: object, name: string) => async (event: string, listener: () => void) => {
    calls.push(name)
    if (failing.includes(name)) throw new Error(name)
    if (name === 'addListener') listeners.set(event, listener)
    return { remove: () => listeners.delete(event) }
  }
  const plugin = new Proxy({}, { get: operation }) as LiveCallPlugin
  const config = { inputRateHz: 16_000, outputRateHz: 8000, softwareAec: true, ringback: null, echoGate: null }
  const bridge = new NativeAudioBridge({ plugin, ...config, firstGuardMs: 800, now: () => Date.now() })
  return { plugin, bridge, calls, listeners }
}

test.each([
  ['the echo of settled playback', -13, 3000, false],
  ['speech over it', -11, 3000, true],
  ['the louder echo of its first second', -1, 500, false],
  ['anything, once it has rung out', -60, 6000, true],
])('the gate and %s', (_, relativeDb, time, passes) => {
  const [gate, voice] = [new EchoGate(1000), new Int16Array(5000).fill(8000)]
  gate.scheduled(1, 'u', voice, 0)
  expect(gate.pass(pcm16LevelDb(voice) + relativeDb, time)).toBe(passes)
})

test.each(RINGTONE_NAMES)('the ringtone %s lasts two seconds at the common loudness', (name) => {
  const samples = synthesizeRingtone(name, 8000)
  expect([samples.length, Math.round(pcm16LevelDb(samples))]).toEqual([16_000, -30])
})

test('the microphone is silenced, never cut, round a tone and at the first words', async () => {
  const { bridge, calls, listeners } = phoneApp('audioSetRoute')
  const heard: unknown[] = []
  async function speakAfter(milliseconds: number) {
    await pass(milliseconds)
    listeners.get('audioFrame')?.({ pcm: toBase64(pcm16ToBytes(Int16Array.of(7))) })
  }
  await bridge.start()
  bridge.capture((frame) => heard.push(frame[0]))
  bridge.tones.connected()
  await speakAfter(610)
  await speakAfter(20)
  bridge.playback.enqueue('u', 'a', new Uint8Array(2))
  await speakAfter(1149)
  await speakAfter(1)
  expect([heard, bridge.stats.guarded]).toEqual([[0, 7, 0, 7], 1])

  await bridge.setRoute('earpiece')
  expect(bridge.getSnapshot()).toMatchObject({ preferred: 'speaker', switching: false })
  bridge.close()
  expect(calls.at(-1)).toBe('audioPlay')
  await pass(391)
  expect([calls.at(-1), listeners.size]).toEqual(['audioStop', 0])
})

test('an engine that starts after the call was closed is stopped again', async () => {
  const { bridge, calls, listeners } = phoneApp()
  const starting = bridge.start()
  while (!calls.includes('audioStart')) await Promise.resolve()
  bridge.close()
  await expect(starting).rejects.toThrow('closed')
  await pass()
  expect([calls.at(-1), listeners.size]).toEqual(['audioStop', 0])
})

test.each([
  [false, 'connect_failed'],
  [true, null],
])('a native socket that had opened (%s) and fails leaves the fallback %s', async (opens, fallback) => {
  const { plugin, listeners } = phoneApp()
  const [webSocket, onclose] = [vi.fn(), vi.fn()]
  const transport = new NativeSocketTransport(plugin, { webSocket })
  transport.socket('url').onclose = onclose
  await pass()
  listeners.get('wsEvent')?.({ socket: opens ? 1 : 0, kind: 'open' })
  listeners.get('wsEvent')?.({ socket: 1, kind: 'close', code: 1006 })
  transport.socket('url')
  expect([transport.fallback, onclose.mock.calls.length, webSocket.mock.calls.length]).toEqual([
    fallback,
    1,
    opens ? 0 : 1,
  ])
})
