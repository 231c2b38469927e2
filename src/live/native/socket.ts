// The call's socket held by the phone app, so that its engine trades audio with the server past the page.
import type { LiveCallEvents, LiveCallPlugin } from '@/core/device/call-plugin'
import { toBase64 } from '@/core/rules/bytes'
import { isString } from '@/core/rules/values'
import { invoke, tolerate } from '../failures'
import { type CallSocket, SOCKET_OPEN } from '../session/line'
import { Subscriptions } from './plugin'

const CONNECTING = 0
const CLOSED = 3
const ABNORMAL_CLOSURE = 1006

class NativeSocket implements CallSocket {
  readyState = CONNECTING
  readonly bufferedAmount = 0
  readonly handlesAudio = true
  binaryType = 'arraybuffer'
  onopen: CallSocket['onopen'] = null
  onmessage: CallSocket['onmessage'] = null
  onclose: CallSocket['onclose'] = null
  onspeaking: CallSocket['onspeaking'] = null

  constructor(
    readonly id: number,
    private readonly plugin: LiveCallPlugin,
    private readonly onFailure: () => void,
  ) {}

  send(data: string | Uint8Array): void {
    if (this.readyState !== SOCKET_OPEN) throw new Error('not open')
    const { plugin } = this
    void tolerate(() =>
      isString(data) ? plugin.wsSend({ text: data }) : plugin.wsSendBinary({ data: toBase64(data) }),
    )
  }

  close(code?: number, reason?: string): void {
    if (this.readyState === CLOSED) return
    this.readyState = CLOSED
    void tolerate(() => this.plugin.wsClose({ code, reason }))
  }

  event({ kind, text, code, reason }: Omit<LiveCallEvents['wsEvent'], 'socket'>) {
    if (this.readyState === CLOSED) return
    if (kind === 'text') return isString(text) && this.onmessage?.({ data: text })
    if (kind === 'speaking') return this.onspeaking?.()
    this.readyState = kind === 'open' ? SOCKET_OPEN : CLOSED
    if (kind === 'open') return this.onopen?.()
    this.onFailure()
    return this.onclose?.({ code, reason })
  }
}

/** Hands out native sockets, and the page's own once the app has shown that it can't hold the connection. */
export class NativeSocketTransport {
  fallback: 'old_app' | 'connect_failed' | null = null
  private current: NativeSocket | null = null
  private seq = 0
  private everOpened = false
  private listening: Promise<unknown> | undefined
  private readonly subscriptions: Subscriptions

  constructor(
    readonly plugin: LiveCallPlugin,
    private readonly config: { origin?: string; webSocket(url: string): CallSocket },
  ) {
    this.subscriptions = new Subscriptions(plugin)
  }

  get active(): boolean {
    return this.fallback === null
  }

  async supported(): Promise<boolean> {
    await invoke(() => this.plugin.audioTransportStats()).catch((error) => {
      console.warn('[live] the app cannot hold the connection', error)
      this.fallback = 'old_app'
    })
    return this.active
  }

  readonly socket = (url: string): CallSocket => {
    if (this.fallback) return this.config.webSocket(url)
    this.current = new NativeSocket(++this.seq, this.plugin, () => {
      if (!this.everOpened) this.fallback ??= 'connect_failed'
    })
    void this.open(this.current, url)
    return this.current
  }

  dispose(): void {
    this.current = null
    this.subscriptions.removeAll()
  }

  private async open(socket: NativeSocket, url: string): Promise<void> {
    const listen = () => this.subscriptions.add('wsEvent', (event) => this.hear(event))
    this.listening ??= tolerate(listen, '[live] no connection events from the app')
    await this.listening
    if (socket !== this.current || socket.readyState === CLOSED) return
    await invoke(() => this.plugin.wsOpen({ socket: socket.id, url, origin: this.config.origin })).catch(() => {
      // The error is left out of the log: it may repeat the address, and with it the ticket.
      console.warn('[live] the app did not open the connection')
      socket.event({ kind: 'close', code: ABNORMAL_CLOSURE, reason: 'open failed' })
    })
  }

  private hear(event: LiveCallEvents['wsEvent']): void {
    if (event.socket !== this.current?.id) return
    this.everOpened ||= event.kind === 'open'
    this.current.event(event)
  }
}
