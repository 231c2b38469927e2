// What both kinds of screen, and the gate before them, need of RFB (RFC 6143).

export const VERSION = Buffer.from('RFB 003.008\n')
/** The client's half of the handshake: its version, the security type None, and "shared". */
export const CLIENT_HANDSHAKE = [VERSION, Buffer.of(1), Buffer.of(1)]
/** 32 bits a pixel, in the order R G B x. */
export const PIXEL_FORMAT = Buffer.from('2018000100ff00ff00ff000810000000', 'hex')

export const ClientMessage = {
  pixelFormat: 0,
  encodings: 2,
  updateRequest: 3,
  key: 4,
  pointer: 5,
  cutText: 6,
  continuousUpdates: 150,
  fence: 248,
  desktopSize: 251,
  extendedKey: 255,
} as const

export const Encoding = { raw: 0, zlib: 6, desktopSize: -223, cursor: -239, extendedClipboard: 0xc0a1e5ce | 0 } as const

/** The flags of a cut text whose length is negative. It carries UTF-8, where the plain one has only Latin-1. */
export const Clipboard = { text: 1, caps: 1 << 24, request: 1 << 25, notify: 1 << 27, provide: 1 << 28 } as const

export const MAX_CUT_TEXT_BYTES = 1024 * 1024

export interface Size {
  width: number
  height: number
}

export interface Rect extends Size {
  x: number
  y: number
}

export const u16 = (...values: number[]) => Buffer.from(values.flatMap((value) => [value >> 8, value]))
export const s32 = (...values: number[]) => Buffer.concat(values.map((value) => u16(value >> 16, value & 0xffff)))

/** Of the message that `bytes` begin with. Infinite while its head has not all arrived, `null` for no known message. */
export function clientMessageLength(bytes: Buffer): number | null {
  const sized = (head: number, rest: () => number) => (bytes.length < head ? Infinity : head + rest())
  switch (bytes[0]) {
    case ClientMessage.pixelFormat:
      return 20
    case ClientMessage.encodings:
      return sized(4, () => 4 * bytes.readUInt16BE(2))
    case ClientMessage.updateRequest:
    case ClientMessage.continuousUpdates:
      return 10
    case ClientMessage.key:
      return 8
    case ClientMessage.pointer:
      return sized(6, () => bytes.readUInt8(1) >> 7)
    case ClientMessage.cutText: {
      const length = sized(8, () => Math.abs(bytes.readInt32BE(4)))
      return length > MAX_CUT_TEXT_BYTES && length < Infinity ? null : length
    }
    case ClientMessage.fence:
      return sized(9, () => bytes.readUInt8(8))
    case ClientMessage.desktopSize:
      return sized(8, () => 16 * bytes.readUInt8(6))
    case ClientMessage.extendedKey:
      return 12
    default:
      return null
  }
}

/** None for a plain cut text. */
export const clipboardFlags = (message: Buffer) =>
  message.length >= 12 && message.readInt32BE(4) < 0 ? message.readUInt32BE(8) : 0
