// The frames of the "t3code" channel: a length, a kind, then JSON text, or metadata and a payload.
// A message may hold several frames, and a frame may span several messages.
import { type Bytes, concatBytes, fromUtf8, utf8 } from '../bytes'
import { isRecord, type UnknownRecord } from '../values'

const P2P_FRAME_JSON = 1
const P2P_FRAME_BINARY = 2
export const P2P_MAX_FRAME_BYTES = 40 * 1024 * 1024

const LENGTH_BYTES = 4
/** The kind and the metadata's length. */
const BINARY_HEAD_BYTES = 5

type P2PFrame = { kind: 'json'; text: string } | { kind: 'binary'; meta: UnknownRecord; payload: Bytes }

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length)

export function encodeP2PFrame(meta: object, payload: Uint8Array): Bytes {
  const json = utf8(JSON.stringify(meta))
  const frame = concatBytes([new Uint8Array(LENGTH_BYTES + BINARY_HEAD_BYTES), json, payload])
  const view = viewOf(frame)
  view.setUint32(0, frame.length - LENGTH_BYTES)
  view.setUint8(LENGTH_BYTES, P2P_FRAME_BINARY)
  view.setUint32(LENGTH_BYTES + 1, json.length)
  return frame
}

/** A reader closes its channel on a frame that is not. */
export const fitsP2PFrame = (frame: Uint8Array) => frame.length - LENGTH_BYTES <= P2P_MAX_FRAME_BYTES

function readFrame(body: Bytes): P2PFrame {
  if (body[0] === P2P_FRAME_JSON) return { kind: 'json', text: fromUtf8(body.subarray(1)) }
  if (body[0] !== P2P_FRAME_BINARY) throw new Error(`unknown p2p frame kind: ${body[0]}`)
  if (body.length < BINARY_HEAD_BYTES) throw new Error('truncated binary p2p frame')
  const payloadAt = BINARY_HEAD_BYTES + viewOf(body).getUint32(1)
  if (payloadAt > body.length) throw new Error('invalid binary p2p metadata length')
  const meta: unknown = JSON.parse(fromUtf8(body.subarray(BINARY_HEAD_BYTES, payloadAt)))
  if (!isRecord(meta)) throw new Error('binary p2p metadata must be an object')
  return { kind: 'binary', meta, payload: body.slice(payloadAt) }
}

export class P2PFrameDecoder {
  private chunks: Uint8Array[] = []
  private bufferedBytes = 0
  /** Of the frame whose length field has been read. */
  private length: number | null = null

  /** The frames that this message completes. Throws on a malformed one, after which the stream is lost. */
  push(message: Uint8Array): P2PFrame[] {
    this.chunks.push(message)
    this.bufferedBytes += message.length
    const frames: P2PFrame[] = []
    while (this.bufferedBytes >= (this.length ?? LENGTH_BYTES)) {
      if (this.length === null) {
        this.length = viewOf(this.take(LENGTH_BYTES)).getUint32(0)
        if (this.length < 1 || this.length > P2P_MAX_FRAME_BYTES)
          throw new Error(`invalid p2p frame length: ${this.length}`)
      } else {
        frames.push(readFrame(this.take(this.length)))
        this.length = null
      }
    }
    return frames
  }

  /** Joins only when enough has come: joining at every message would copy a large frame thousands of times. */
  private take(count: number): Bytes {
    const pieces: Uint8Array[] = []
    let [missing, used] = [count, 0]
    for (const chunk of this.chunks) {
      pieces.push(chunk.subarray(0, missing))
      if (chunk.length > missing) {
        this.chunks[used] = chunk.subarray(missing)
        break
      }
      missing -= chunk.length
      used++
    }
    this.chunks = this.chunks.slice(used)
    this.bufferedBytes -= count
    return concatBytes(pieces)
  }
}
