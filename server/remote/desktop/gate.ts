// Stands between a viewer and a screen, whatever the browser chooses to send.
//
// 1. Only a control session's keys, pointer and clipboard reach the screen.
// 2. Nobody throws another viewer out, or resizes the screen.
// 3. What a person holds down when they lose control is let go.
import type { Link } from '../link'
import { CLIENT_HANDSHAKE, ClientMessage, Clipboard, clientMessageLength, clipboardFlags } from './rfb'
import type { Screen } from './screen'

const { pixelFormat, encodings, updateRequest, continuousUpdates, fence } = ClientMessage
const FOR_WATCHING: number[] = [pixelFormat, encodings, updateRequest, continuousUpdates, fence]

export class Gate {
  private pending: Buffer = Buffer.alloc(0)
  private readonly handshake = [...CLIENT_HANDSHAKE]
  /** For each key or button that is down, the message that lets it go. */
  private readonly releases = new Map<string, Buffer>()
  private readonly forward: (message: Buffer) => void

  constructor(
    private readonly link: Link,
    screen: Screen,
    private readonly viewer: { mayControl(): boolean; onInput(): void },
  ) {
    this.forward = screen.connect(link, viewer.mayControl)
  }

  receive(bytes: Buffer): void {
    this.pending = this.pending.length ? Buffer.concat([this.pending, bytes]) : bytes
    while (this.pending.length && this.link.isOpen) {
      const length = this.handshake[0]?.length ?? clientMessageLength(this.pending)
      if (length === null) this.link.close()
      if (length === null || length > this.pending.length) return
      const message = this.pending.subarray(0, length)
      this.pending = this.pending.subarray(length)
      const ownStep = this.handshake.shift()
      if (ownStep) this.forward(ownStep)
      else if (this.admits(message)) this.forward(message)
    }
  }

  letGo(): void {
    for (const release of this.releases.values()) this.forward(release)
    this.releases.clear()
  }

  private admits(message: Buffer): boolean {
    const type = message.readUInt8(0)
    if (FOR_WATCHING.includes(type)) return true
    // A watcher may take control later, and says only once what its clipboard can do.
    if (type === ClientMessage.cutText && clipboardFlags(message) & Clipboard.caps) return true
    if (type === ClientMessage.desktopSize || !this.viewer.mayControl()) return false
    // An X server that was not offered the long form would read its last byte as the next message.
    if (type === ClientMessage.pointer && message.length > 6) return false
    if (type !== ClientMessage.cutText) this.track(type, message)
    this.viewer.onInput()
    return true
  }

  private track(type: number, message: Buffer): void {
    const downAt = type === ClientMessage.extendedKey ? 3 : 1
    const held = type === ClientMessage.pointer ? 'buttons' : message.toString('hex', 4)
    if (message[downAt]) this.releases.set(held, Buffer.from(message).fill(0, downAt, downAt + 1))
    else this.releases.delete(held)
  }
}
