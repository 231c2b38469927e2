// Opens a direct channel of any kind: on the pooled connection if there is one, else on a new one, whose offer, answer
// and candidates the server passes on.
//
// 1. It never throws. An attempt ends with a channel, or with the reason why not.
// 2. A new connection either enters the pool or is closed.
// 3. An abort ends the attempt; once the channel is handed over, it changes nothing.
import type { IceCandidate, RemoteSession } from '@/core/api/computers/remote-sessions'
import { errorMessage } from '@/core/errors'
import type { ChannelKind } from '@/core/rules/computers/channels'
import { errorStatus } from '@/core/transport/api-error'
import { wait } from '@/core/wait'
import { candidatesIn } from './candidates'
import { DirectChannel } from './direct-channel'
import { CHANNEL_KINDS, type KindRules } from './kinds'
import { peerConnectionPool, peerPoolKey } from './peer-pool'

export interface ChannelRequest {
  computerId: string
  agentId?: string
  grant: RemoteSession
  signal?: AbortSignal
}

/** How far an attempt came. A pooled connection is not negotiated, so only the first three are known of it. */
export interface DirectAttempt {
  channel: DirectChannel | null
  reason: 'connected' | 'error' | 'timeout' | 'unavailable' | 'unsupported'
  ice?: RTCIceConnectionState
  /** From the attempt's start. */
  offerMs?: number
  answerMs?: number
  /** The local description as it stood at the end. */
  offerSdp?: string
  answerSdp?: string
  /** How many candidates went out after the offer, and the lines of those that came in. */
  trickle?: { sent: number; got: string[] }
}

const POLL_RETRY_MS = 1000

export const hasPeerConnections = () => typeof RTCPeerConnection === 'function'

export async function openDirectChannel(kind: ChannelKind, request: ChannelRequest): Promise<DirectAttempt> {
  const channel = await openMuxChannel(kind, request)
  return channel
    ? { channel, reason: 'connected', ice: channel.pc.iceConnectionState }
    : negotiateChannel(kind, request)
}

export const openMuxChannel = (kind: ChannelKind, { computerId, agentId, grant, signal }: ChannelRequest) =>
  peerConnectionPool.tryOpenMuxChannel(peerPoolKey(computerId, agentId), { ...grant, kind, signal })

export async function negotiateChannel(kind: ChannelKind, request: ChannelRequest): Promise<DirectAttempt> {
  if (!hasPeerConnections()) return { channel: null, reason: 'unsupported' }
  try {
    request.signal?.throwIfAborted()
    return await new Negotiation(kind, request).run()
  } catch {
    return { channel: null, reason: 'error' }
  }
}

class Negotiation {
  private readonly rules: KindRules
  private readonly pc: RTCPeerConnection
  private readonly attempt: DirectAttempt = { channel: null, reason: 'error' }
  /** Ends polling, trickling and every listener: on open, failure and abort. */
  private readonly stop = new AbortController()
  private readonly listening = { signal: this.stop.signal }
  private gathered = false

  constructor(
    private readonly kind: ChannelKind,
    private readonly request: ChannelRequest,
  ) {
    this.rules = CHANNEL_KINDS[kind]
    this.pc = new RTCPeerConnection({ iceServers: request.grant.iceServers ?? [] })
  }

  async run(): Promise<DirectAttempt> {
    const { attempt, pc, request } = this
    const aborted = new Promise<never>((_, reject) => request.signal?.addEventListener('abort', reject, this.listening))
    try {
      const { direct, mux } = await Promise.race([this.connect(), aborted])
      this.stop.abort()
      Object.assign(direct, await this.rules.measure(pc))
      request.signal?.throwIfAborted()
      const key = peerPoolKey(request.computerId, request.agentId)
      direct.holdLease(peerConnectionPool.register(key, pc, { muxCapable: mux === true, pair: direct.pair }))
      Object.assign(attempt, { channel: direct, reason: 'connected' })
    } catch (failure) {
      this.stop.abort()
      if (errorStatus(failure) === 409 || errorMessage(failure).includes('direct_unavailable'))
        attempt.reason = 'unavailable'
    }
    const result = { ...attempt, ice: pc.iceConnectionState, offerSdp: pc.localDescription?.sdp }
    if (!attempt.channel) pc.close()
    return result
  }

  private async connect() {
    const { attempt, pc, rules } = this
    const { computerId, agentId, grant } = this.request
    const began = performance.now()
    const elapsed = () => Math.round(performance.now() - began)

    const direct = new DirectChannel(pc.createDataChannel(this.kind, { ordered: true }), pc)
    const sdp = await this.makeOffer()
    this.stop.signal.throwIfAborted()
    attempt.offerMs = elapsed()
    const trickle = { sent: 0, got: [] }
    attempt.trickle = trickle
    this.sendCandidates(trickle)

    const offer = { type: 'offer', sdp } as const
    const { answer, mux } = await rules.signalling.direct(
      computerId,
      grant.sessionId,
      grant.ticket,
      offer,
      true,
      agentId,
    )
    attempt.answerMs = elapsed()
    attempt.answerSdp = answer.sdp
    await pc.setRemoteDescription(answer)
    void this.pollCandidates(trickle.got)
    await this.opened(direct.channel, rules.openTimeoutMs(answer.sdp ?? ''))
    return { direct, mux }
  }

  /** Waits only until the offer carries a public candidate; the rest is trickled. */
  private async makeOffer(): Promise<string> {
    const { pc, rules } = this
    const enough = new Promise<void>((resolve) => {
      const heard = ({ candidate }: RTCPeerConnectionIceEvent) => {
        if (!candidate) this.gathered = true
        const isEarly = candidatesIn(candidate?.candidate ?? '').some(({ type }) => rules.earlyOfferOn.includes(type))
        if (!candidate || isEarly) resolve()
      }
      pc.addEventListener('icecandidate', heard, this.listening)
    })
    await pc.setLocalDescription(await pc.createOffer())
    await Promise.race([enough, wait(rules.offerWaitMs)])
    if (!pc.localDescription) throw new Error('no offer')
    return pc.localDescription.sdp
  }

  private sendCandidates(trickle: { sent: number }): void {
    const { computerId, agentId, grant } = this.request
    const { signalling, flushMs } = this.rules
    const queue: IceCandidate[] = []
    let previous: Promise<unknown> | null = null

    const flush = () => {
      const [candidates, done] = [queue.splice(0), this.gathered]
      if (candidates.length === 0 && !done) return
      const post = async () => {
        if (this.stop.signal.aborted) return
        trickle.sent += candidates.length
        await signalling.sendCandidates(computerId, grant.sessionId, candidates, done, agentId).catch(() => {})
      }
      previous = previous && flushMs !== null ? previous.then(post) : post()
    }
    const heard = ({ candidate }: RTCPeerConnectionIceEvent) => {
      if (candidate) queue.push(candidate.toJSON())
      if (!candidate || flushMs === null) flush()
      else setTimeout(() => queue.length > 0 && flush(), flushMs)
    }
    this.pc.addEventListener('icecandidate', heard, this.listening)
    flush()
  }

  private async pollCandidates(got: string[]): Promise<void> {
    const { computerId, agentId, grant } = this.request
    const { signalling, pollWaitS, persistent } = this.rules
    for (let after = 0; !this.stop.signal.aborted; ) {
      try {
        const page = await signalling.readCandidates(computerId, grant.sessionId, after, pollWaitS, agentId)
        for (const { candidate = '', sdpMid, sdpMLineIndex } of page.candidates) {
          await this.pc.addIceCandidate({ candidate, sdpMid: sdpMid ?? '0', sdpMLineIndex: sdpMLineIndex ?? 0 }).then(
            () => got.push(candidate),
            () => {},
          )
        }
        if (page.done) return
        after = page.next
      } catch (failure) {
        if (!persistent || errorStatus(failure) === 404) return
        await wait(POLL_RETRY_MS)
      }
    }
  }

  private opened(channel: RTCDataChannel, timeoutMs: number): Promise<unknown> {
    const { pc, listening } = this
    return new Promise((resolve, reject) => {
      if (channel.readyState === 'open') return resolve(null)
      const timer = setTimeout(() => {
        this.attempt.reason = 'timeout'
        reject(new Error('p2p timeout'))
      }, timeoutMs)
      this.stop.signal.addEventListener('abort', () => clearTimeout(timer))
      channel.addEventListener('open', resolve, listening)
      if (this.rules.persistent) return
      channel.addEventListener('error', () => reject(new Error('dc error')), listening)
      const failIfEnded = () =>
        ['failed', 'closed'].includes(pc.connectionState) && reject(new Error(`pc ${pc.connectionState}`))
      pc.addEventListener('connectionstatechange', failIfEnded, listening)
    })
  }
}
