// The binary message that carries a piece of a file over a direct channel: magic, transfer id, offset, payload.
import { type Bytes, bytesToHex, hexToBytes, utf8 } from '../bytes'

const FILE_FRAME_MAGIC = utf8('KVF1')
const FILE_FRAME_HEADER_BYTES = 28
const FILE_CHUNK_BYTES = 65_536

export const WORKSPACE_INBOX_DIR = 'inbox'
export const RELAY_BADGE = '安全中转（自动加密）'

const ID_AT = 4
const OFFSET_AT = 20

interface FileChunkFrame {
  transferHex: string
  offset: number
  /** A view into the received bytes. */
  payload: Bytes
}

export function writeFileChunkFrame(transferHex: string, offset: number, payload: Uint8Array): Bytes {
  if (!/^[\da-f]{32}$/i.test(transferHex)) throw new Error('invalid transfer id')
  const frame = new Uint8Array(FILE_FRAME_HEADER_BYTES + payload.length)
  frame.set(FILE_FRAME_MAGIC)
  frame.set(hexToBytes(transferHex), ID_AT)
  new DataView(frame.buffer).setBigUint64(OFFSET_AT, BigInt(offset))
  frame.set(payload, FILE_FRAME_HEADER_BYTES)
  return frame
}

export function readFileChunkFrame(frame: Bytes): FileChunkFrame | null {
  if (frame.length < FILE_FRAME_HEADER_BYTES || FILE_FRAME_MAGIC.some((byte, at) => frame[at] !== byte)) return null
  return {
    transferHex: bytesToHex(frame.subarray(ID_AT, OFFSET_AT)),
    offset: Number(new DataView(frame.buffer, frame.byteOffset).getBigUint64(OFFSET_AT)),
    payload: frame.subarray(FILE_FRAME_HEADER_BYTES),
  }
}

/** A full chunk with its header is more than a usual peer carries in one message. */
export function chunkPayloadBytes(maxMessageBytes: number, asked?: unknown): number {
  const wish = Number.isInteger(asked) && Number(asked) > 0 ? Number(asked) : FILE_CHUNK_BYTES
  return Math.min(FILE_CHUNK_BYTES, wish, maxMessageBytes - FILE_FRAME_HEADER_BYTES)
}
