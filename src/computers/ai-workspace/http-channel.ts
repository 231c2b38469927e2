// Carries the AI workspace's HTTP requests over a direct channel.
//
// 1. Frames never interleave; answers may come in any order.
// 2. Every request ends: with its answer, its deadline, or the channel.
// 3. A malformed frame closes the channel.
import { type Bytes, fromBase64 } from '@/core/rules/bytes'
import { P2P_CHUNK_BYTES } from '@/core/rules/computers/channels'
import { encodeP2PFrame, fitsP2PFrame, P2PFrameDecoder } from '@/core/rules/computers/p2p-frames'
import { fieldsOf, numberOrNull, parseJsonRecord, stringOrEmpty, type UnknownRecord } from '@/core/rules/values'
import { createSignal } from '@/core/signal'
import type { DirectChannel } from '../channels/direct-channel'
import { type ChannelRequest, openDirectChannel } from '../channels/open-channel'

const P2P_HTTP_TIMEOUT_MS = 45_000
const PROGRESS_EVERY_MS = 60

interface P2PHttpRequest {
  method: string
  path: string
  headers: UnknownRecord
  /** Anything but bytes is no body. */
  body?: unknown
  onUploadProgress?(loaded: number, total: number): void
}

interface P2PHttpResponse {
  status: number
  headers: UnknownRecord
  body: ArrayBuffer
}

function bytesOf(body: unknown): Uint8Array {
  if (body instanceof ArrayBuffer) return new Uint8Array(body)
  return body instanceof Uint8Array ? body : new Uint8Array()
}

export class P2PHttpChannel {
  private readonly decoder = new P2PFrameDecoder()
  private readonly pendingHttp = new Map<
    string,
    { resolve(answer: P2PHttpResponse): void; reject(error: unknown): void }
  >()
  private readonly closing = createSignal<void>('p2p')
  private sendQueue: Promise<unknown> = Promise.resolve()
  private reqSeq = 0
  private closed = false

  readonly onClose = this.closing.on

  constructor(private readonly direct: DirectChannel) {
    direct.attach({ onMessage: (message) => this.receive(message), onClose: () => this.close() })
  }

  get rttMs(): number | null {
    return this.direct.rttMs
  }

  isOpen(): boolean {
    return this.direct.isOpen
  }

  async requestHttp({ method, path, headers, body, onUploadProgress }: P2PHttpRequest): Promise<P2PHttpResponse> {
    if (!this.isOpen()) throw new Error('p2p channel not open')
    const id = `p2p-${++this.reqSeq}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`
    const payload = bytesOf(body)
    const frame = encodeP2PFrame({ __kovraProxy: 'http_req', id, method, path, headers }, payload)
    if (!fitsP2PFrame(frame)) throw new Error('p2p request too large')

    let deadline: ReturnType<typeof setTimeout> | undefined
    try {
      return await new Promise((resolve, reject) => {
        this.pendingHttp.set(id, { resolve, reject })
        deadline = setTimeout(() => reject(new Error('p2p http timeout')), P2P_HTTP_TIMEOUT_MS)
        this.sendQueue = this.sendQueue
          .then(() => this.writeChunked(frame, payload.length, onUploadProgress))
          .catch(reject)
      })
    } finally {
      clearTimeout(deadline)
      this.pendingHttp.delete(id)
    }
  }

  close(): void {
    if (this.closed) return
    this.closed = true
    this.direct.close()
    for (const { reject } of this.pendingHttp.values()) reject(new Error('p2p closed'))
    this.closing.emit()
  }

  private async writeChunked(frame: Bytes, bodyLength: number, onProgress: P2PHttpRequest['onUploadProgress']) {
    let reportedAt = Number.NEGATIVE_INFINITY
    for (let at = 0; at < frame.length; at += P2P_CHUNK_BYTES) {
      if (this.direct.isCongested) await this.direct.drain()
      if (!this.isOpen()) throw new Error('p2p channel closed')
      this.direct.send(frame.subarray(at, at + P2P_CHUNK_BYTES))

      const unsent = Math.max(0, frame.length - at - P2P_CHUNK_BYTES)
      if (bodyLength === 0 || (unsent > 0 && performance.now() - reportedAt < PROGRESS_EVERY_MS)) continue
      reportedAt = performance.now()
      try {
        onProgress?.(Math.max(0, bodyLength - unsent), bodyLength)
      } catch {
        // Half a frame would spoil every later one.
      }
    }
  }

  private receive(message: string | ArrayBuffer): void {
    try {
      if (typeof message === 'string') this.handleJsonText(message)
      else
        for (const frame of this.decoder.push(new Uint8Array(message))) {
          if (frame.kind === 'json') this.handleJsonText(frame.text)
          else this.handleBinary(frame.meta, frame.payload)
        }
    } catch {
      this.close()
    }
  }

  private handleJsonText(text: string): void {
    const answer = parseJsonRecord(text)
    if (answer) this.handleBinary(answer, fromBase64(stringOrEmpty(answer.bodyBase64)))
  }

  private handleBinary({ __kovraProxy, id, status, headers }: UnknownRecord, body: Bytes): void {
    if (__kovraProxy !== 'http_res') return
    const answer = { status: numberOrNull(status) ?? 502, headers: fieldsOf(headers), body: body.buffer }
    this.pendingHttp.get(stringOrEmpty(id))?.resolve(answer)
  }
}

export async function openAiWorkspaceDirectChannel(request: ChannelRequest): Promise<P2PHttpChannel | null> {
  const { channel } = await openDirectChannel('t3code', request)
  return channel && new P2PHttpChannel(channel)
}
