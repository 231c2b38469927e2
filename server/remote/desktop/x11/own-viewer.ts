// The server's own short visits to an X screen, as one more RFB client.
import { connect, type Socket } from 'node:net'
import { putIn } from '../pixels'
import { CLIENT_HANDSHAKE, ClientMessage, Encoding, PIXEL_FORMAT, type Size, s32, u16, VERSION } from '../rfb'
import type { Picture } from '../screen'

const EXTENDED_DESKTOP_SIZE = -308
const SILENCE_LIMIT_MS = 10_000

type Read = (length: number) => Promise<Buffer>

async function visit<Result>(path: string, act: (socket: Socket, read: Read, size: Size) => Promise<Result>) {
  const socket = connect(path).setTimeout(SILENCE_LIMIT_MS, () => socket.destroy())
  const chunks = socket[Symbol.asyncIterator]()
  let rest: Buffer = Buffer.alloc(0)
  const read: Read = async (length) => {
    const parts = [rest]
    for (let have = rest.length; have < length; ) {
      const { value, done } = await chunks.next()
      if (done) throw new Error('The X screen has closed')
      parts.push(value)
      have += value.length
    }
    const bytes = parts.length > 1 ? Buffer.concat(parts) : rest
    rest = bytes.subarray(length)
    return bytes.subarray(0, length)
  }
  try {
    socket.write(Buffer.concat(CLIENT_HANDSHAKE))
    await read(VERSION.length + 6)
    const init = await read(24)
    await read(init.readUInt32BE(20))
    return await act(socket, read, { width: init.readUInt16BE(0), height: init.readUInt16BE(2) })
  } finally {
    socket.destroy()
  }
}

const askFor = (encoding: number, { width, height }: Size, ...between: Buffer[]) =>
  Buffer.concat([
    u16(ClientMessage.encodings << 8, 1),
    s32(encoding),
    ...between,
    u16(ClientMessage.updateRequest << 8, 0, 0, width, height),
  ])

export const capture = (path: string): Promise<Picture> =>
  visit(path, async (socket, read, size) => {
    socket.write(askFor(Encoding.raw, size, s32(ClientMessage.pixelFormat), PIXEL_FORMAT))
    const picture = { ...size, pixels: Buffer.alloc(size.width * size.height * 4) }
    const update = await read(4)
    if (update[0] !== 0) throw new Error('The X screen sent no picture')
    for (let left = update.readUInt16BE(2); left > 0; left--) {
      const head = await read(12)
      const [x = 0, y = 0, width = 0, height = 0] = [0, 2, 4, 6].map((at) => head.readUInt16BE(at))
      putIn(picture, { x, y, width, height }, await read(width * height * 4))
    }
    return picture
  })

export const resize = (path: string, { width, height }: Size): Promise<unknown> =>
  visit(path, async (socket, read, size) => {
    if (size.width === width && size.height === height) return
    const oneScreen = [u16(ClientMessage.desktopSize << 8, width, height, 1 << 8), u16(0, 0, 0, 0, width, height, 0, 0)]
    socket.write(askFor(EXTENDED_DESKTOP_SIZE, { width: 1, height: 1 }, ...oneScreen))
    await read(1)
  })
