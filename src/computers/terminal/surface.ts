// The terminal that a person sees and types into: the widget, or the phone app's own view over it.
import type { Grid } from '@/core/api/computers/terminal-wire'
import { writeClipboardText } from '@/core/device/clipboard'
import { type Bytes, utf8 } from '@/core/rules/bytes'
import { PAGE_DOWN, PAGE_UP, stripTerminalReplies, wheelReports } from './input'
import { attachNativeTerminal, type NativeTerminal } from './native-terminal'
import { scrollByTouch } from './touch-scroll'
import { LIVE_THEME, openWidget, type Widget } from './widget'

export const TERMINAL_FONT_MIN = 9
export const TERMINAL_FONT_MAX = 16
export const startingFontSize = (compact: boolean) => (compact ? 12 : 13)

interface SurfaceOwner {
  mayType(): boolean
  onInput(bytes: Bytes): void
  /** The grid may have changed. */
  onGrid(): void
}

export class TerminalSurface {
  /** Settles once it is known whether the native view is used. */
  readonly ready: Promise<void>
  native: NativeTerminal | null = null
  private readonly widget: Widget
  private readonly gone = new AbortController()
  private decoder = new TextDecoder()
  private pending = ''
  /** While it is scheduled, output gathers in `pending`. */
  private frame = 0

  constructor(
    element: HTMLElement,
    compact: boolean,
    private readonly owner: SurfaceOwner,
  ) {
    const fontSize = startingFontSize(compact)
    this.widget = openWidget(
      element,
      { fontSize, cursorBlink: true, scrollback: 5000, theme: LIVE_THEME },
      owner.onGrid,
    )
    const { terminal } = this.widget
    terminal.onData((data) => this.type(stripTerminalReplies(data)))
    terminal.attachCustomKeyEventHandler((event) => this.passesKey(event))
    if (compact) scrollByTouch(element, (lines) => this.scroll(lines), this.gone.signal)
    const attaching = compact ? attachNativeTerminal(element, fontSize, owner, this.gone.signal) : null
    this.ready = Promise.resolve(attaching).then((native) => {
      this.native = native
    })
  }

  grid(): Grid {
    if (this.native) return this.native.grid()
    this.widget.fit()
    const { cols, rows } = this.widget.terminal
    return { cols, rows }
  }

  /** One write a frame. The first bytes after a pause are an echo that somebody waits for, and go at once. */
  draw(bytes: Uint8Array): void {
    if (this.native) this.native.write(bytes)
    else this.pending += this.decoder.decode(bytes, { stream: true })
    if (!this.frame || document.hidden) this.flush()
  }

  reset(): void {
    this.pending = ''
    this.decoder = new TextDecoder()
    this.widget.terminal.reset()
    this.native?.reset()
  }

  focus(): void {
    this.widget.terminal.focus()
  }

  setFontSize(fontSize: number): void {
    this.widget.terminal.options.fontSize = fontSize
    this.owner.onGrid()
  }

  page(direction: -1 | 1): void {
    if (this.isFullScreen) this.type(direction < 0 ? PAGE_UP : PAGE_DOWN)
    else this.widget.terminal.scrollPages(direction)
  }

  scrollToBottom(): void {
    this.widget.terminal.scrollToBottom()
  }

  dispose(): void {
    this.gone.abort()
    cancelAnimationFrame(this.frame)
    this.widget.dispose()
  }

  /** Such a program has no scrollback, and scrolls by itself. */
  private get isFullScreen(): boolean {
    return this.widget.terminal.buffer.active.type === 'alternate'
  }

  private flush(): void {
    cancelAnimationFrame(this.frame)
    // A hidden page gets no frames, and the text would pile up.
    this.frame = this.pending && !document.hidden ? requestAnimationFrame(() => this.flush()) : 0
    if (this.pending) this.widget.terminal.write(this.pending)
    this.pending = ''
  }

  private type(text: string): void {
    if (text) this.owner.onInput(utf8(text))
  }

  private scroll(lines: number): void {
    if (this.isFullScreen) this.type(wheelReports(lines, this.widget.terminal))
    else this.widget.terminal.scrollLines(lines)
  }

  private passesKey(event: KeyboardEvent): boolean {
    const { terminal } = this.widget
    const shortcut = event.type === 'keydown' && (event.metaKey || event.ctrlKey) && event.key.toLowerCase()
    if (shortcut === 'c' && terminal.hasSelection()) {
      writeClipboardText(terminal.getSelection()).catch(() => {})
      terminal.clearSelection()
      return false
    }
    // Left to the browser, a paste needs no permission. Who only watches may scroll, and keeps Tab and Escape for the page.
    return shortcut !== 'v' && (this.owner.mayType() || (event.shiftKey && /^Page(Up|Down)$/.test(event.key)))
  }
}
