// The one file that knows the RFB package. Load it with `loadRfbModule`.
import Keyboard from '@novnc/keyboard'
import RFB from '@novnc/novnc'
import { clamp } from '@/core/rules/values'
import type { DirectChannel } from '../channels/direct-channel'
import { KeyOrder } from './input/keys'
import type { Point } from './input/touch-rules'

export interface RfbListener {
  onReady(): void
  onEnded(): void
  onCutText(text: string): void
}

/** A direct channel in the shape of a socket, so that the bytes it has held reach the client. */
class ChannelSocket {
  binaryType = 'arraybuffer'
  protocol = ''
  readyState: 'open' | 'closed' = 'open'
  onopen = null
  onerror = null
  onmessage = (_: { data: unknown }) => {}
  onclose = (_: object) => {}

  constructor(private readonly channel: DirectChannel) {
    // By then the client has set its handlers.
    queueMicrotask(() => channel.attach({ onMessage: (data) => this.onmessage({ data }), onClose: () => this.close() }))
  }

  send(bytes: Uint8Array<ArrayBuffer>): void {
    try {
      this.channel.send(bytes)
    } catch {
      this.close()
    }
  }

  close(): void {
    if (this.readyState === 'closed') return
    this.readyState = 'closed'
    this.channel.close()
    queueMicrotask(() => this.onclose({}))
  }
}

export class RfbClient extends RFB {
  readonly keys = new KeyOrder({
    sendKey: (keysym, name, down) => {
      // Of a whole stroke the library sends both halves by `this.sendKey`: a paste's own would wait for the paste.
      for (const half of down === undefined ? [true, false] : [down]) super.sendKey(keysym, name, half)
    },
  })
  private hasEnded = false

  constructor(host: HTMLElement, transport: DirectChannel | string, listener: RfbListener) {
    super(host, typeof transport === 'string' ? transport : new ChannelSocket(transport), { shared: true })
    this.focusOnClick = false
    this.resizeSession = false
    this.background = 'none'
    this._screen.style.overflow = 'hidden'
    this._canvas.removeAttribute('tabindex')
    this.addEventListener('connect', listener.onReady)
    this.addEventListener('clipboard', (event) => listener.onCutText((event as CustomEvent).detail.text))
    this.addEventListener('disconnect', () => {
      this.hasEnded = true
      listener.onEnded()
    })
  }

  get canvas(): HTMLCanvasElement {
    return this._canvas
  }

  override sendKey(...stroke: Parameters<KeyOrder['sendKey']>): void {
    this.keys.sendKey(...stroke)
  }

  close(): void {
    if (!this.hasEnded) this.disconnect()
  }

  /** Zoomed: pixel for pixel, clipped to the box, and dragged about in it. */
  applyZoomMode(zoomed: boolean): void {
    this.scaleViewport = !zoomed
    this.clipViewport = zoomed
    this.dragViewport = zoomed
  }

  rescaleRemoteView(): void {
    if (this.scaleViewport) this.applyZoomMode(false)
  }

  /** On touch screens the package draws the remote cursor itself. */
  hideLocalCursor(hidden: boolean): void {
    this._cursor._canvas.style.display = hidden ? 'none' : ''
  }

  /** For a touch that began in the client and is taken from it: it would wait for that finger's end for ever. */
  forgetTouches(): void {
    const gestures = this._gestures
    gestures.detach()
    this._gestures = new (gestures.constructor as new () => typeof gestures)()
    this._gestures.attach(this._canvas)
  }

  /** `position` is a share of what is visible. */
  sendRemotePointer(position: Point, mask: number): boolean {
    const { width, height } = this._canvas
    if (!width || !height) return false
    // The package divides by its scale and cuts the fraction off.
    const along = (share: number, size: number) =>
      (Math.round(clamp(share, 0, 1) * (size - 1)) + 0.001) * this._display.scale
    super._sendMouse(along(position.x, width), along(position.y, height), mask)
    return true
  }

  // The package measures on the screen, so a pinch zoom, which is a CSS transform, would count twice.
  protected override _screenSize() {
    return { w: this._screen.offsetWidth, h: this._screen.offsetHeight }
  }

  protected override _sendMouse(x: number, y: number, mask: number): void {
    const zoom = this._canvas.getBoundingClientRect().width / (this._canvas.width * this._display.scale) || 1
    super._sendMouse(x / zoom, y / zoom, mask)
  }

  /** Reports the field's keys as keysyms, but for those that an earlier listener has stopped. Returns its stop. */
  translateKeys(field: HTMLElement, onKey: (keysym: number, name: string, down: boolean) => void): () => void {
    const keyboard = new Keyboard(field)
    keyboard.onkeyevent = onKey
    keyboard.grab()
    // By itself it lets go of the keys only when the whole window loses the focus.
    const letGo = () => keyboard._allKeysUp()
    field.addEventListener('blur', letGo)
    return () => {
      field.removeEventListener('blur', letGo)
      keyboard.ungrab()
    }
  }
}
