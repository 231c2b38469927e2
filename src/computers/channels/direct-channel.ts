// An open data channel to a work computer, with its share of the peer connection.
//
// 1. Nothing is lost before the owner listens: messages, and a close, are held until `attach`.
// 2. It closes once, from either end, and gives its lease back then.
import { P2P_BUFFERED_LIMIT, P2P_BUFFERED_LOW_MARK } from '@/core/rules/computers/channels'
import type { PeerLease } from './peer-pool'

interface ChannelOwner {
  onMessage(message: string | ArrayBuffer): void
  /** The other end or the network has closed it. The owner's own `close()` is not reported. */
  onClose(): void
}

/** Not every platform reports the low mark, so a pause also ends after this. */
const DRAIN_CHECK_MS = 15

export class DirectChannel {
  rttMs: number | null = null
  /** The candidate pair that carries it, in words. */
  pair: string | null = null

  private owner: ChannelOwner | null = null
  private held: (string | ArrayBuffer)[] = []
  private state: 'open' | 'lost' | 'closed' = 'open'
  private lease: PeerLease | null = null

  /** Made before the channel opens, since the computer may speak first. */
  constructor(
    readonly channel: RTCDataChannel,
    readonly pc: RTCPeerConnection,
  ) {
    channel.binaryType = 'arraybuffer'
    channel.bufferedAmountLowThreshold = P2P_BUFFERED_LOW_MARK
    channel.addEventListener('message', ({ data }) => {
      if (this.state !== 'open') return
      if (this.owner) this.owner.onMessage(data)
      else this.held.push(data)
    })
    channel.addEventListener('close', this.lose)
    channel.addEventListener('error', this.lose)
  }

  get isOpen(): boolean {
    return this.state === 'open' && this.channel.readyState === 'open'
  }

  /** The largest message that this connection carries. */
  get maxMessageBytes(): number {
    return this.pc.sctp?.maxMessageSize || 65_536
  }

  get isCongested(): boolean {
    return this.channel.bufferedAmount > P2P_BUFFERED_LIMIT
  }

  holdLease(lease: PeerLease): void {
    this.lease = lease
    // A connection that is closed on this side closes its channels without an event.
    lease.onEnded(this.lose)
    if (this.state !== 'open') lease.release()
  }

  /** Hands over what has arrived so far, at once, and all that follows. */
  attach(owner: ChannelOwner): void {
    this.owner = owner
    for (const message of this.held.splice(0)) if (this.state !== 'closed') owner.onMessage(message)
    if (this.state === 'lost') owner.onClose()
  }

  /** Holds messages again, for the next owner. */
  detach(): void {
    this.owner = null
  }

  /** Throws when the channel is not open. */
  send(message: string | ArrayBuffer | Uint8Array<ArrayBuffer>): void {
    this.channel.send(message as ArrayBuffer)
  }

  /** Settles when the send buffer has fallen to its low mark, or after a moment. */
  drain(): Promise<void> {
    return new Promise((resolve) => {
      const done = () => {
        clearTimeout(timer)
        this.channel.removeEventListener('bufferedamountlow', done)
        resolve()
      }
      const timer = setTimeout(done, DRAIN_CHECK_MS)
      this.channel.addEventListener('bufferedamountlow', done)
    })
  }

  close(): void {
    this.end('closed')
  }

  private readonly lose = () => {
    if (this.state !== 'open') return
    this.end('lost')
    this.owner?.onClose()
  }

  private end(state: 'lost' | 'closed'): void {
    this.state = state
    this.channel.close()
    this.lease?.release()
  }
}
