// The computer's end of one channel. A protocol is written against it once, and serves both roads.
import type { DataChannel } from 'node-datachannel'
import type { WebSocket } from 'ws'
import { P2P_BUFFERED_LIMIT, P2P_BUFFERED_LOW_MARK, P2P_CHUNK_BYTES } from '@/core/rules/computers/channels'
import type { App } from '../app'

interface Wire {
  send(message: string | Uint8Array): void
  buffered(): number
  close(): void
}

const DRAIN_CHECK_MS = 10

export class Link {
  /** The protocol sets it. What it throws closes the link. */
  onMessage: (message: string | Buffer) => void = () => {}
  isOpen = true
  private readonly closeListeners: (() => void)[] = []
  private readonly waiting = new Set<() => void>()

  private constructor(
    private readonly app: App,
    readonly road: 'direct' | 'relay',
    private readonly wire: Wire,
  ) {}

  static overChannel(app: App, channel: DataChannel): Link {
    const link = new Link(app, 'direct', {
      send: (message) =>
        typeof message === 'string' ? channel.sendMessage(message) : channel.sendMessageBinary(message),
      buffered: () => channel.bufferedAmount(),
      close: () => channel.close(),
    })
    channel.setBufferedAmountLowThreshold(P2P_BUFFERED_LOW_MARK)
    channel.onBufferedAmountLow(() => link.wake())
    channel.onMessage((data) => link.receive(data instanceof ArrayBuffer ? Buffer.from(data) : data))
    channel.onClosed(() => link.close())
    channel.onError(() => link.close())
    return link
  }

  static overSocket(app: App, socket: WebSocket): Link {
    const link = new Link(app, 'relay', {
      send: (message) => socket.send(message),
      buffered: () => socket.bufferedAmount,
      close: () => socket.close(),
    })
    socket.on('message', (data: Buffer, isBinary) => link.receive(isBinary ? data : data.toString()))
    socket.on('close', () => link.close())
    return link
  }

  get isCongested(): boolean {
    return this.isOpen && this.wire.buffered() > P2P_BUFFERED_LIMIT
  }

  /** One message. Once the link has closed, it does nothing. */
  send(message: string | Uint8Array): void {
    try {
      if (this.isOpen) this.wire.send(message)
    } catch {
      this.close()
    }
  }

  sendJson(message: object): void {
    this.send(JSON.stringify(message))
  }

  /** Part of a byte stream, cut into messages that every peer carries. */
  write(bytes: Uint8Array): void {
    for (let at = 0; at < bytes.length; at += P2P_CHUNK_BYTES) this.send(bytes.subarray(at, at + P2P_CHUNK_BYTES))
  }

  /** Settles when the link takes more, or has closed. */
  async drained(): Promise<void> {
    while (this.isCongested) {
      await new Promise<void>((resolve) => {
        this.waiting.add(resolve)
        this.app.timers.after(DRAIN_CHECK_MS, () => this.wake())
      })
    }
  }

  /** Runs once, whichever end closes it. */
  onClose(listener: () => void): void {
    if (this.isOpen) this.closeListeners.push(listener)
    else listener()
  }

  close(): void {
    if (!this.isOpen) return
    this.isOpen = false
    this.wake()
    for (const task of [() => this.wire.close(), ...this.closeListeners]) this.contain(task)
  }

  /** An error in a callback of the native peer would end the process, so it ends the link instead. */
  contain(task: () => void): void {
    try {
      task()
    } catch (error) {
      this.app.reportFault(error)
      this.close()
    }
  }

  private receive(message: string | Buffer): void {
    if (this.isOpen) this.contain(() => this.onMessage(message))
  }

  private wake(): void {
    for (const resolve of this.waiting) resolve()
    this.waiting.clear()
  }
}
