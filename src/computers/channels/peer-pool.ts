// One peer connection for each computer and employee, which files, terminal, AI workspace and desktop share.
//
// 1. A connection lives while somebody holds a lease on it. One that takes further (mux) channels lives 45 s longer.
// 2. A connection that has failed or closed leaves the pool.
// 3. Nothing here throws: a reuse that can't happen answers `null`, and the caller opens a connection of its own.
import type { RemoteSession } from '@/core/api/computers/remote-sessions'
import { type ChannelKind, MUX_HANDSHAKE_TIMEOUT_MS, muxLabel } from '@/core/rules/computers/channels'
import { parseJsonRecord } from '@/core/rules/values'
import { DirectChannel } from './direct-channel'
import { isPeerConnected, measureRttMs } from './peer-stats'

export const MUX_IDLE_CLOSE_MS = 45_000

export interface PeerLease {
  pc: RTCPeerConnection
  muxCapable: boolean
  /** Every call after the first does nothing. */
  release(): void
  /** The connection has ended while the lease was held. */
  onEnded(listener: () => void): void
}

interface PeerPoolEntry {
  key: string
  pc: RTCPeerConnection
  muxCapable: boolean
  pair: string | null
  leases: Set<{ ended?(): void }>
  idleTimer?: ReturnType<typeof setTimeout>
  closed: boolean
}

interface MuxRequest extends Pick<RemoteSession, 'sessionId' | 'ticket'> {
  kind: ChannelKind
  signal?: AbortSignal
  timeoutMs?: number
}

export const peerPoolKey = (computerId: string, agentId = '') => `${computerId}::${agentId}`

/** The computer's first message decides. Whatever follows it is held for the channel's owner. */
function shakeHands(direct: DirectChannel, request: MuxRequest): Promise<boolean> {
  const { kind, sessionId, ticket, signal, timeoutMs = MUX_HANDSHAKE_TIMEOUT_MS } = request
  return new Promise((resolve) => {
    const settle = (accepted: boolean) => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', fail)
      direct.channel.removeEventListener('open', authenticate)
      direct.detach()
      resolve(accepted)
    }
    const fail = () => settle(false)
    const authenticate = () => {
      try {
        direct.send(JSON.stringify({ type: 'kovra_mux_auth', kind, sessionId, ticket }))
      } catch {
        fail()
      }
    }
    const timer = setTimeout(fail, timeoutMs)
    signal?.addEventListener('abort', fail)
    direct.attach({
      onMessage: (answer) => settle(typeof answer === 'string' && parseJsonRecord(answer)?.type === 'kovra_mux_ok'),
      onClose: fail,
    })
    if (direct.isOpen) authenticate()
    else direct.channel.addEventListener('open', authenticate)
  })
}

export class PeerConnectionPool {
  /** Only connections that take mux channels. */
  private readonly entries = new Map<string, PeerPoolEntry>()

  constructor(private readonly idleMs = MUX_IDLE_CLOSE_MS) {}

  private destroyEntry(entry: PeerPoolEntry | undefined): void {
    if (!entry || entry.closed) return
    entry.closed = true
    clearTimeout(entry.idleTimer)
    if (this.entries.get(entry.key) === entry) this.entries.delete(entry.key)
    entry.pc.close()
    for (const { ended } of [...entry.leases]) ended?.()
  }

  private createLease(entry: PeerPoolEntry): PeerLease {
    const token: { ended?(): void } = {}
    entry.leases.add(token)
    clearTimeout(entry.idleTimer)
    return {
      pc: entry.pc,
      muxCapable: entry.muxCapable,
      onEnded(listener) {
        token.ended = listener
      },
      release: () => {
        if (!entry.leases.delete(token) || entry.closed) return
        if (!entry.muxCapable) this.destroyEntry(entry)
        else if (entry.leases.size === 0) entry.idleTimer = setTimeout(() => this.destroyEntry(entry), this.idleMs)
      },
    }
  }

  register(key: string, pc: RTCPeerConnection, facts: { muxCapable: boolean; pair?: string | null }): PeerLease {
    const { muxCapable, pair = null } = facts
    const older = this.entries.get(key)
    if (older?.pc === pc) {
      older.pair = pair ?? older.pair
      return this.createLease(older)
    }

    const entry: PeerPoolEntry = { key, pc, muxCapable, pair, leases: new Set(), closed: false }
    const dropIfEnded = () => {
      const states = [pc.connectionState, pc.iceConnectionState]
      if (states.includes('failed') || states.includes('closed')) this.destroyEntry(entry)
    }
    pc.addEventListener('connectionstatechange', dropIfEnded)
    pc.addEventListener('iceconnectionstatechange', dropIfEnded)
    if (muxCapable) {
      if (older?.leases.size === 0) this.destroyEntry(older)
      this.entries.set(key, entry)
    }
    return this.createLease(entry)
  }

  async tryOpenMuxChannel(key: string, request: MuxRequest): Promise<DirectChannel | null> {
    const entry = this.entries.get(key)
    if (!entry || request.signal?.aborted) return null
    if (!isPeerConnected(entry.pc)) {
      this.destroyEntry(entry)
      return null
    }

    let direct: DirectChannel
    try {
      const label = muxLabel(request.kind, request.sessionId)
      direct = new DirectChannel(entry.pc.createDataChannel(label, { ordered: true }), entry.pc)
    } catch {
      return null
    }
    direct.holdLease(this.createLease(entry))
    if (!(await shakeHands(direct, request))) {
      direct.close()
      return null
    }
    direct.pair = entry.pair ? `${entry.pair} (mux)` : 'mux-reuse'
    direct.rttMs = await measureRttMs(entry.pc)
    return direct
  }

  size(): number {
    return this.entries.size
  }

  evict(key: string): void {
    this.destroyEntry(this.entries.get(key))
  }

  clear(): void {
    for (const key of this.entries.keys()) this.evict(key)
  }
}

export const peerConnectionPool = new PeerConnectionPool()
