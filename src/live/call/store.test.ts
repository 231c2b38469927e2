// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Conversation } from '@/core/chat/conversation'
import { wouldLose } from '@/core/device/unsaved'
import { installNavViewMapper } from '@/core/navigation/nav'
import { openConversation, openDocument } from '@/core/navigation/openers'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { ApiError } from '@/core/transport/api-error'
import { startMicCapture } from '../audio/microphone'
import { liveApi } from '../live-api'
import { useLiveCall } from './store'

vi.mock('../audio/microphone', async (actual) => ({ ...(await actual<object>()), startMicCapture: vi.fn() }))

const rate = { sampleRateHz: 16_000 }
const config = { enabled: true, configured: true, audio: { input: rate, output: rate } }
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
const held = () => useLiveCall.getState().session

let graphs: EventTarget[]
let tracks: (EventTarget & { readyState: string })[]
const [createGain, getUserMedia, start] = [vi.fn(), vi.fn(), vi.spyOn(liveApi, 'start')]

function microphone() {
  const track = Object.assign(new EventTarget(), {
    readyState: 'live',
    stop: () => Object.assign(track, { readyState: 'ended' }),
  })
  tracks.push(track)
  return { getTracks: () => [track], getAudioTracks: () => [track] }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  graphs = []
  tracks = []
  createGain.mockClear()
  start.mockReset().mockReturnValue(new Promise(() => {}))
  getUserMedia.mockImplementation(async () => microphone())
  vi.stubGlobal('navigator', {
    mediaDevices: { getUserMedia },
    permissions: { query: async () => ({ state: 'granted' }) },
  })
  vi.stubGlobal(
    'AudioContext',
    class extends EventTarget {
      state = graphs.push(this) && 'running'
      createGain = createGain
    },
  )
})
afterEach(async () => {
  await useLiveCall.getState().close()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const begin = (conversationId = 'c') =>
  useLiveCall.getState().begin({ conversationId, agentId: 'a', agentName: 'Juniper', config })

test('the graph is made in the press, and it doesn’t ring behind an error card', async () => {
  getUserMedia.mockRejectedValue(new DOMException('', 'NotAllowedError'))
  begin()
  expect(graphs).toHaveLength(1)
  await pass(20_000)
  expect([held()?.stage, createGain.mock.calls.length]).toEqual(['denied', 1])
  await useLiveCall.getState().allow()
  expect(createGain).toHaveBeenCalledTimes(2)
})

test.each([
  ['cannot start', () => Promise.reject(new Error()), 'audio_unsupported'],
  ['is still starting when the call is closed', () => new Promise<never>(() => {}), null],
])('a capture that %s leaves no microphone open, and calls nobody', async (_, capture, errorCode) => {
  vi.mocked(startMicCapture).mockImplementation(capture)
  begin()
  await pass()
  expect(held()?.errorCode).toBe(errorCode)
  if (!errorCode) await useLiveCall.getState().close()
  expect([tracks, start.mock.calls]).toMatchObject([[{ readyState: 'ended' }], []])
})

test('a microphone that is had again stays muted, and is closed if its capture cannot start', async () => {
  const setMuted = vi.fn()
  const capture = { setMuted, stop() {} }
  vi.mocked(startMicCapture)
    .mockResolvedValueOnce({ ...capture, setMuted() {} })
    .mockResolvedValueOnce(capture)
    .mockRejectedValue(new Error())
  begin()
  await pass()
  held()?.controller?.setMuted(true)
  for (const index of [0, 1]) {
    Object.assign(tracks[index] ?? expect.fail(), { readyState: 'ended' }).dispatchEvent(new Event('ended'))
    await pass()
  }
  expect([setMuted.mock.calls, tracks[2]?.readyState]).toEqual([[[true]], 'ended'])
})

test.each([
  ['error', () => Promise.reject(new ApiError('', 409, 'agent_busy'))],
  ['lost', async () => ({ call: { id: 'call' }, ticket: 't' }) as never],
])('an attempt that ended in "%s" is no call: the next press replaces it', async (stage, answer) => {
  start.mockImplementation(answer)
  vi.mocked(startMicCapture).mockResolvedValue({ setMuted() {}, stop() {} })
  const takenOver = { code: 4001 }
  vi.stubGlobal(
    'WebSocket',
    class {
      onclose?: (event: object) => void
      opening = setTimeout(() => this.onclose?.(takenOver))
      close() {}
    },
  )
  begin()
  await pass()
  expect(held()?.stage).toBe(stage)
  const { typing } = held()?.controller ?? {}
  if (typing) typing.text = 'Half a sen'
  expect(wouldLose()).toBe(stage === 'lost')
  begin('d')
  expect(useApp.getState().composerDrafts.c?.text).toBe(typing?.text)
  expect(held()).toMatchObject({ conversationId: 'd', stage: 'requesting' })
})

test.each(['refused', 'given up'])(
  'what was typed into a call that was %s before it began goes to the chat once',
  async (how) => {
    vi.mocked(startMicCapture).mockResolvedValue({ setMuted() {}, stop() {} })
    start.mockReturnValue(new Promise((_, refuse) => setTimeout(refuse, 100, new ApiError('', 409, 'agent_busy'))))
    begin(how)
    await pass()
    Object.assign(held()?.controller?.typing ?? expect.fail(), { text: 'Half a sen' })
    if (how === 'refused') await pass(100)
    await useLiveCall.getState().close()
    expect(useApp.getState().composerDrafts[how]?.text).toBe('Half a sen')
  },
)

test.each([
  ['a chat, even its own', () => openConversation('c')],
  ['a document', () => openDocument('d')],
])('on a phone the call makes way for %s, until the person comes back to it', async (_, open) => {
  onTestFinished(installNavViewMapper(() => null))
  vi.stubGlobal('innerWidth', 390)
  useConversations.setState({ list: [{ id: 'c' } as Conversation] })
  begin()
  open()
  expect(held()?.aside).toBe(true)
  await useLiveCall.getState().comeBack()
  expect(held()?.aside).toBe(false)
})
