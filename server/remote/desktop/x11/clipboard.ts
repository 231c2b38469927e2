// An X server sends what was copied to every viewer, unless one has agreed to ask for it. So each is made to agree,
// whatever it says itself; the gate passes the asking only from whoever has control.
import { CLIENT_HANDSHAKE, ClientMessage, Clipboard, clipboardFlags, Encoding, s32, u16 } from '../rfb'

const { text, caps, request, notify, provide } = Clipboard
/** Its last field is the longest text that may come unasked. */
const ASKS_FIRST = s32(ClientMessage.cutText << 24, -8, caps | request | notify | provide | text, 0)

/** With one more, their count must still fit its two bytes. */
const MAX_ENCODINGS_BYTES = 4 * 0xffff

const withClipboard = (encodings: Buffer) =>
  Buffer.concat([
    u16(ClientMessage.encodings << 8, encodings.length / 4 + 1),
    encodings,
    s32(Encoding.extendedClipboard),
  ])

export function clipboardOnRequestOnly(forward: (message: Buffer) => void): (message: Buffer) => void {
  let count = 0
  return (message) => {
    count++
    if (count < CLIENT_HANDSHAKE.length) forward(message)
    else if (count === CLIENT_HANDSHAKE.length)
      forward(Buffer.concat([message, withClipboard(Buffer.of()), ASKS_FIRST]))
    else if (message[0] === ClientMessage.encodings) forward(withClipboard(message.subarray(4, MAX_ENCODINGS_BYTES)))
    else if (message[0] !== ClientMessage.cutText || !(clipboardFlags(message) & caps)) forward(message)
  }
}
