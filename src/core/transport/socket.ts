// What must never break:
// 1. There is one socket at most, however often it is asked for.
// 2. None outlives its session, not even one whose ticket was still on its way.
// 3. A lost socket comes back: after 500 ms, doubling to 8 s, and at once when the network returns. One whose network
//    went away is lost at once.
// 4. Every listener hears every event, in order, whatever another listener throws.
import type { ClientFrame, RealtimeEvent } from '../api/events'
import { isString, parseJsonRecord } from '../rules/values'
import { getToken, getUserId, onContextChange } from '../session/session'
import { createSignal } from '../signal'
import { createStore } from '../store'
import { sessionHeaders } from './http'
import { API_BASE, wsOrigin } from './origin'

const FIRST_DELAY_MS = 500
const LONGEST_DELAY_MS = 8000
const TICKET_TIMEOUT_MS = 15_000

/** `lost`: a socket dropped or could not be made, and none has opened since. */
export const useConnection = createStore(() => ({ lost: false }))

async function requestTicket(): Promise<string> {
  const response = await fetch(`${API_BASE}/auth/ws-ticket`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...sessionHeaders() },
    signal: AbortSignal.timeout(TICKET_TIMEOUT_MS),
  })
  if (!response.ok) throw new Error(`No ticket (${response.status})`)
  return (await response.json()).ticket
}

function readEvent(frame: string): RealtimeEvent | undefined {
  const event = parseJsonRecord(frame)
  return isString(event?.type) ? (event as RealtimeEvent) : undefined
}

export class RealtimeSocket {
  private ws: WebSocket | null = null
  private readonly listeners = createSignal<RealtimeEvent>('ws')
  private reconnectDelay = FIRST_DELAY_MS
  private reconnectTimer?: ReturnType<typeof setTimeout>
  private intentionalClose = false
  private connecting: Promise<void> | null = null

  /** Every event of every company. Stores and screens want `onEvent`. */
  readonly on = this.listeners.on

  connect(): Promise<void> {
    if (this.connecting || this.ws || !getToken()) return this.connecting ?? Promise.resolve()
    clearTimeout(this.reconnectTimer)
    const attempt: Promise<void> = requestTicket()
      .catch(() => null)
      .then((ticket) => {
        if (this.connecting !== attempt) return
        this.connecting = null
        if (ticket) this.open(ticket)
        else this.scheduleReconnect()
      })
    this.connecting = attempt
    return attempt
  }

  isOpen(): boolean {
    return this.ws?.readyState === WebSocket.OPEN
  }

  /** False when the frame could not be handed over; nothing is queued. */
  send(frame: ClientFrame): boolean {
    if (!this.isOpen()) return false
    try {
      this.ws?.send(JSON.stringify(frame))
      return true
    } catch {
      return false
    }
  }

  close(): void {
    const socket = this.ws
    this.intentionalClose = true
    this.ws = null
    this.connecting = null
    clearTimeout(this.reconnectTimer)
    socket?.close()
  }

  reconnect(): Promise<void> {
    this.close()
    this.intentionalClose = false
    this.reconnectDelay = FIRST_DELAY_MS
    return this.connect()
  }

  private open(ticket: string): void {
    const socket = new WebSocket(`${wsOrigin()}/ws?t=${encodeURIComponent(ticket)}`)
    this.ws = socket
    socket.onopen = () => {
      this.reconnectDelay = FIRST_DELAY_MS
      useConnection.setState({ lost: false })
    }
    socket.onmessage = ({ data }) => {
      const event = this.ws === socket && readEvent(data)
      if (event) this.listeners.emit(event)
    }
    socket.onclose = () => {
      if (this.ws !== socket) return
      this.ws = null
      this.scheduleReconnect()
    }
  }

  private scheduleReconnect(): void {
    if (this.intentionalClose) return
    useConnection.setState({ lost: true })
    this.reconnectTimer = setTimeout(() => this.connect(), this.reconnectDelay)
    this.reconnectDelay = Math.min(this.reconnectDelay * 2, LONGEST_DELAY_MS)
  }
}

export const ws = new RealtimeSocket()

// A new socket begins with "hello", on which every store loads the new company's data.
onContextChange(() => {
  useConnection.setState({ lost: false })
  if (getUserId()) void ws.reconnect()
  else ws.close()
})

// A socket whose network is gone, or has changed while it slept, can look open for minutes.
for (const change of ['online', 'offline']) {
  globalThis.window?.addEventListener(change, () => {
    if (getUserId()) void ws.reconnect()
  })
}
