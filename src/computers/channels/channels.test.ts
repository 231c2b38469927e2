import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { utf8 } from '@/core/rules/bytes'
import { type FakeChannel, FakePeer } from './fake-peer.fixture'
import { CHANNEL_KINDS } from './kinds'
import { MUX_IDLE_CLOSE_MS, PeerConnectionPool } from './peer-pool'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function pooled(pool = new PeerConnectionPool(), muxCapable = true) {
  const peer = new FakePeer()
  const lease = pool.register('c::a', peer.real, { muxCapable })
  const abort = new AbortController()
  const reuse = () => pool.tryOpenMuxChannel('c::a', { kind: 'rfb', sessionId: 's', ticket: 't', signal: abort.signal })
  return { pool, peer, lease, abort, reuse }
}

test('a connection outlives its last lease by the idle time, unless it takes no further channels', () => {
  const { pool, peer, lease } = pooled()
  const second = pool.register('c::a', peer.real, { muxCapable: true })
  lease.release()
  lease.release()
  const newer = pooled(pool)
  vi.advanceTimersByTime(MUX_IDLE_CLOSE_MS)
  second.release()
  vi.advanceTimersByTime(MUX_IDLE_CLOSE_MS - 1)
  expect(peer.connectionState).toBe('connected')
  vi.advanceTimersByTime(1)
  expect([peer.connectionState, newer.peer.connectionState, pool.size()]).toEqual(['closed', 'connected', 1])

  const single = pooled(undefined, false)
  single.lease.release()
  expect([single.peer.connectionState, single.pool.size()]).toEqual(['closed', 0])
})

test('what a computer says before the owner listens is held, and a failed connection is reported', async () => {
  const { peer, reuse, pool } = pooled()
  const opening = reuse()
  peer.channels[0]?.say({ type: 'kovra_mux_ok' })
  peer.channels[0]?.say(utf8('RFB 003.008\n'))
  const heard: unknown[] = []
  ;(await opening)?.attach({ onMessage: (message) => heard.push(message), onClose: () => heard.push('closed') })
  peer.connectionState = 'failed'
  peer.dispatchEvent(new Event('connectionstatechange'))
  expect([heard, pool.size()]).toEqual([[utf8('RFB 003.008\n').buffer, 'closed'], 0])
})

test.each<[string, (channel: FakeChannel, abort: AbortController) => unknown]>([
  ['refused', (channel) => channel.say({ type: 'kovra_mux_error' })],
  ['answered with bytes', (channel) => channel.say(utf8('{"type":"kovra_mux_ok"}'))],
  ['closed', (channel) => channel.hangUp()],
  ['late', () => vi.advanceTimersByTime(3000)],
  ['aborted', (_, abort) => abort.abort()],
])('a handshake that is %s gives no channel, and holds no lease', async (_, spoil) => {
  const { peer, lease, abort, reuse, pool } = pooled()
  const opening = reuse()
  for (const channel of peer.channels) spoil(channel, abort)
  expect([await opening, peer.channels[0]?.readyState, pool.size()]).toEqual([null, 'closed', 1])
  lease.release()
  vi.advanceTimersByTime(MUX_IDLE_CLOSE_MS)
  expect(pool.size()).toBe(0)
})

test.each([
  [[], [5000, 900, 10_000, 15_000]],
  [
    ['127.0.0.1 host', 'FE80::1 host'],
    [2500, 900, 10_000, 15_000],
  ],
  [['192.168.64.2 host'], [2500, 900, 2500, 15_000]],
  [['10.0.2.15 host'], [2500, 8500, 2500, 15_000]],
  [
    ['192.168.64.2 host', '2001:db8::1 host'],
    [2500, 8500, 10_000, 15_000],
  ],
  [['192.168.64.2 srflx'], [5000, 8500, 10_000, 15_000]],
])('an answer with the candidates %j gives each kind its time to open', (candidates, times) => {
  const sdp = candidates.map((each) => `a=candidate:1 1 UDP 2122 ${each.replace(' ', ' 5000 typ ')}`).join('\r\n')
  expect(Object.values(CHANNEL_KINDS).map((kind) => kind.openTimeoutMs(`v=0\r\n${sdp}`))).toEqual(times)
})
