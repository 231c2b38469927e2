// The RFB server's side of one connection to the drawn desktop. It speaks one pixel format.
import { constants, deflateRawSync, deflateSync, inflateSync } from 'node:zlib'
import type { Link } from '../../link'
import { ARROW_SHAPE, ARROW_SIZE, cutOut, drawArrow, joined, type Point, whole } from '../pixels'
import {
  ClientMessage,
  Clipboard,
  clipboardFlags,
  Encoding,
  MAX_CUT_TEXT_BYTES,
  PIXEL_FORMAT,
  type Rect,
  type Size,
  s32,
  u16,
  VERSION,
} from '../rfb'
import type { Picture } from '../screen'

/** What a viewer sees, and where its input goes. */
export interface Desk {
  picture: Picture
  pointer: Point & { movedBy: Viewer | null }
  clipboard: string | Buffer
  press(viewer: Viewer, keysym: number): void
  point(viewer: Viewer, at: Point, isPress: boolean): void
}

const NAME = Buffer.from('desktop')
const ZLIB_HEADER = Buffer.of(0x78, 0x01)
/** Each piece ends on a byte, and the stream stays open for the next. */
const UNFINISHED = { finishFlush: constants.Z_SYNC_FLUSH }

const rectangle = ({ x, y, width, height }: Rect, encoding: number, ...data: Buffer[]) =>
  Buffer.concat([u16(x, y, width, height), s32(encoding), ...data])

export class Viewer {
  readonly keysDown = new Set<number>()
  private handshakeStep = 0
  private encodings: number[] = []
  private size: Size
  private damage: Rect | null = null
  private wantsUpdate = false
  private hasCursorShape = false
  private hasZlibStream = false
  private buttons = 0
  /** Set from the viewer's word that it has a text until the text is here. */
  private awaitingText: (() => void)[] | null = null

  constructor(
    private readonly link: Link,
    private readonly desk: Desk,
    readonly mayControl: () => boolean,
  ) {
    this.size = whole(desk.picture)
    link.write(VERSION)
  }

  receive(message: Buffer): void {
    if (this.handshakeStep < 3) this.shakeHands()
    else if (message[0] === ClientMessage.encodings) this.setEncodings(message)
    else if (message[0] === ClientMessage.cutText) this.takeCutText(message)
    else if (message[0] === ClientMessage.key) {
      const keysym = message.readUInt32BE(4)
      this.keysDown[message[1] ? 'add' : 'delete'](keysym)
      if (message[1]) this.desk.press(this, keysym)
    } else if (message[0] === ClientMessage.pointer) {
      const isPress = Boolean(message.readUInt8(1) & ~this.buttons & 1)
      this.buttons = message.readUInt8(1)
      this.desk.point(this, { x: message.readUInt16BE(2), y: message.readUInt16BE(4) }, isPress)
    } else if (message[0] === ClientMessage.updateRequest) {
      this.wantsUpdate = true
      if (message[1]) this.sendUpdate()
      else this.redraw(whole(this.desk.picture))
    }
  }

  redraw(area: Rect): void {
    this.damage = joined(this.damage, area, this.desk.picture)
    this.sendUpdate()
  }

  /** Says that there is a new text on the clipboard. */
  offerText(text: string): void {
    const latin1 = Buffer.from(text.replace(/[\u0100-\u{10FFFF}]/gu, '?'), 'latin1')
    if (this.encodings.includes(Encoding.extendedClipboard)) this.sendClipboard(Clipboard.notify)
    else this.link.write(Buffer.concat([s32(3 << 24, latin1.length), latin1]))
  }

  /** A text takes a round trip longer than the shortcut that pastes it. */
  afterText(action: () => void): void {
    if (this.awaitingText) this.awaitingText.push(action)
    else action()
  }

  private shakeHands(): void {
    const { width, height } = this.size
    const serverInit = Buffer.concat([u16(width, height), PIXEL_FORMAT, s32(NAME.length), NAME])
    this.link.write([Buffer.of(1, 1), s32(0)][this.handshakeStep++] ?? serverInit)
  }

  private setEncodings(message: Buffer): void {
    const hadClipboard = this.encodings.includes(Encoding.extendedClipboard)
    this.encodings = Array.from({ length: message.readUInt16BE(2) }, (_, index) => message.readInt32BE(4 + 4 * index))
    if (hadClipboard || !this.encodings.includes(Encoding.extendedClipboard)) return
    this.sendClipboard(Clipboard.caps | Clipboard.request | Clipboard.notify | Clipboard.provide, s32(0))
  }

  private sendClipboard(action: number, data: Buffer = Buffer.alloc(0)): void {
    this.link.write(Buffer.concat([s32(3 << 24, -4 - data.length, action | Clipboard.text), data]))
  }

  private takeCutText(message: Buffer): void {
    const { desk } = this
    const flags = clipboardFlags(message)
    if (!flags) desk.clipboard = message.toString('latin1', 8)
    else if (flags & Clipboard.caps || !(flags & Clipboard.text)) return
    else if (flags & Clipboard.notify) {
      this.awaitingText = []
      this.sendClipboard(Clipboard.request)
    } else if (flags & Clipboard.request && typeof desk.clipboard === 'string') {
      const text = Buffer.from(`${desk.clipboard.replaceAll('\n', '\r\n')}\0`)
      this.sendClipboard(Clipboard.provide, deflateSync(Buffer.concat([s32(text.length), text])))
    } else if (flags & Clipboard.provide) {
      const sized = inflateSync(message.subarray(12), { ...UNFINISHED, maxOutputLength: MAX_CUT_TEXT_BYTES })
      desk.clipboard = sized.toString('utf8', 4).replace(/\0.*/s, '').replaceAll('\r\n', '\n')
      for (const action of this.awaitingText ?? []) action()
      this.awaitingText = null
    }
  }

  private sendUpdate(): void {
    const { picture } = this.desk
    if (!this.wantsUpdate || !this.damage) return
    const rectangles: Buffer[] = []
    if (picture.width !== this.size.width || picture.height !== this.size.height) {
      this.damage = whole(picture)
      this.size = this.damage
      rectangles.push(rectangle(this.damage, Encoding.desktopSize))
    }
    if (!this.hasCursorShape && this.encodings.includes(Encoding.cursor)) {
      this.hasCursorShape = true
      rectangles.push(rectangle(whole(ARROW_SIZE), Encoding.cursor, ARROW_SHAPE))
    }
    if (!this.damage.width || !this.damage.height) return
    rectangles.push(this.encode(this.damage))
    this.damage = null
    this.wantsUpdate = false
    this.link.write(Buffer.concat([u16(0, rectangles.length), ...rectangles]))
  }

  private encode(area: Rect): Buffer {
    const { picture, pointer } = this.desk
    const pixels = cutOut(picture, area)
    // Whoever moves the pointer sees their own, without the delay.
    if (pointer.movedBy && (pointer.movedBy !== this || !this.hasCursorShape)) drawArrow(pixels, area, pointer)
    if (!this.encodings.includes(Encoding.zlib)) return rectangle(area, Encoding.raw, pixels)
    const deflated = deflateRawSync(pixels, { ...UNFINISHED, level: 1 })
    const data = this.hasZlibStream ? deflated : Buffer.concat([ZLIB_HEADER, deflated])
    this.hasZlibStream = true
    return rectangle(area, Encoding.zlib, s32(data.length), data)
  }
}
