// A call's connection: one socket at a time, watched, and brought back when it drops. Rules 1 to 3 of `session.ts`.
import type { ClientMessage } from '@/core/api/live/call-wire'
import type { CallTicket } from '@/core/api/live/live-calls'
import type { Timers } from '@/core/backoff-poller'
import { tolerate } from '../failures'
import { NamedTimers } from '../timers'
import { classifyCallError, closeCodeAction, LiveFrameDecoder, type LiveMessage } from './wire'

const PING_INTERVAL_MS = 10_000
const SILENCE_TIMEOUT_MS = 25_000
const LINE_CHECK_TIMEOUT_MS = 5000
const RECONNECT_WINDOW_MS = 30_000
const RECONNECT_DELAYS_MS = [250, 500, 1000, 2000, 4000, 8000]

export const SOCKET_OPEN = 1

export interface CallSocket {
  readonly readyState: number
  readonly bufferedAmount: number
  /** The phone app plays the voice and measures the microphone itself. */
  readonly handlesAudio?: boolean
  binaryType: string
  onopen: (() => void) | null
  onmessage: ((event: { data: unknown }) => void) | null
  onclose: ((event: { code?: number; reason?: string }) => void) | null
  onspeaking?: (() => void) | null
  send(data: string | Uint8Array<ArrayBuffer>): void
  close(): void
}

export const webSocket = (url: string) => new WebSocket(url) as CallSocket

export interface LineDeps {
  api: { ticket(callId: string, connection?: string): Promise<CallTicket> }
  socket(url: string): CallSocket
  socketUrl(wsPath: string | undefined, callId: string, ticket: string): string
  timers?: Timers
  now(): number
}

interface LineEvents {
  message(message: LiveMessage): void
  unknownFrames(count: number): void
  speaking(): void
  dropped(): void
  /** The server says that the call is over, but not how. */
  ended(): void
  failed(code: string): void
}

export class CallLine {
  /** From the last "hello": it tells the server that the same client is back. */
  connection: string | undefined
  private ws: CallSocket | null = null
  private helloSeen = false
  private wsPath: string | undefined
  private callId = ''
  private attempt = 0
  private closed = false
  private readonly decoder = new LiveFrameDecoder()
  private readonly timers: NamedTimers<'heartbeat' | 'silence' | 'retry' | 'giveUp'>

  constructor(
    private readonly deps: LineDeps,
    private readonly events: LineEvents,
  ) {
    this.timers = new NamedTimers(deps.timers)
  }

  get isGreeted(): boolean {
    return this.helloSeen && this.ws?.readyState === SOCKET_OPEN
  }

  get handlesAudio(): boolean {
    return this.ws?.handlesAudio === true
  }

  open(callId: string, { ticket, wsPath = this.wsPath }: CallTicket) {
    if (this.closed) return
    this.closeSocket()
    this.callId = callId
    this.wsPath = wsPath
    let socket: CallSocket
    try {
      socket = this.deps.socket(this.deps.socketUrl(wsPath, callId, ticket))
    } catch (error) {
      console.warn('[live] socket constructor failed', error)
      return this.dropped()
    }
    this.ws = socket
    socket.binaryType = 'arraybuffer'
    socket.onopen = () => this.ws === socket && this.armSilence()
    socket.onmessage = ({ data }) => this.ws === socket && this.receive(data)
    socket.onspeaking = () => this.ws === socket && this.events.speaking()
    socket.onclose = ({ code }) => this.ws === socket && this.closedBy(code)
    // A socket may also hang before it opens.
    this.armSilence()
  }

  sendJson(message: ClientMessage): boolean {
    return this.send(JSON.stringify(message))
  }

  /** Sound and pictures are dropped rather than queued behind a slow line. */
  sendFrame(frame: Uint8Array<ArrayBuffer>, maxBufferedBytes: number): boolean {
    return this.isGreeted && (this.ws?.bufferedAmount ?? 0) <= maxBufferedBytes && this.send(frame)
  }

  check(): void {
    if (this.timers.has('retry')) void this.reconnect()
    else if (this.isGreeted && this.ping()) this.armSilence(LINE_CHECK_TIMEOUT_MS)
  }

  /** Nothing more goes out and nothing is brought back, but the server's last word is still heard. */
  hangUp(): void {
    this.closed = true
    this.timers.cancelAll()
  }

  close(): void {
    this.hangUp()
    this.closeSocket()
  }

  private send(data: Parameters<CallSocket['send']>[0]): boolean {
    if (this.closed || this.ws?.readyState !== SOCKET_OPEN) return false
    try {
      this.ws.send(data)
      return true
    } catch {
      return false
    }
  }

  private ping(): boolean {
    return this.sendJson({ type: 'ping', t: this.deps.now() })
  }

  private receive(data: unknown): void {
    this.armSilence()
    const message = this.decoder.push(data)
    this.events.unknownFrames(this.decoder.unknown + this.decoder.unpairedBinary + this.decoder.missingBinary)
    if (message?.type === 'hello' && !this.closed) {
      this.helloSeen = true
      this.connection = message.connection ?? this.connection
      this.attempt = 0
      this.timers.cancel('giveUp')
      this.timers.every('heartbeat', PING_INTERVAL_MS, () => this.ping())
    }
    if (message) this.events.message(message)
  }

  private armSilence(milliseconds = SILENCE_TIMEOUT_MS): void {
    if (this.closed) return
    this.timers.after('silence', milliseconds, () => {
      console.warn('[live] no frames from the server; reconnecting')
      this.closedBy()
    })
  }

  private closedBy(code?: number): void {
    this.closeSocket()
    if (this.closed) return
    const action = closeCodeAction(code)
    if (action === 'reconnect') this.dropped()
    else if (action === 'ended') this.events.ended()
    else this.events.failed(action)
  }

  private dropped(): void {
    if (this.attempt === 0)
      this.timers.after('giveUp', RECONNECT_WINDOW_MS, () => this.events.failed('reconnect_failed'))
    const delay = RECONNECT_DELAYS_MS[Math.min(this.attempt++, RECONNECT_DELAYS_MS.length - 1)] ?? 0
    this.timers.after('retry', delay, () => this.reconnect())
    this.events.dropped()
  }

  private async reconnect(): Promise<void> {
    this.timers.cancel('retry')
    try {
      this.open(this.callId, await this.deps.api.ticket(this.callId, this.connection))
    } catch (error) {
      if (this.closed) return
      const code = classifyCallError(error)
      if (code === 'ended') this.events.ended()
      else if (['forbidden', 'not_found', 'replaced'].includes(code)) this.events.failed(code)
      else this.dropped()
    }
  }

  private closeSocket(): void {
    const socket = this.ws
    this.ws = null
    this.helloSeen = false
    this.decoder.reset()
    this.timers.cancel('heartbeat', 'silence')
    void tolerate(() => socket?.close())
  }
}
