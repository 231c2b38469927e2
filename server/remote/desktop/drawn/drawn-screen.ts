// A desktop that needs nothing installed: windows that come to the front, minimize, take text, copy and paste.
import type { RemoteApp } from '@/core/api/computers/desktops'
import type { Link } from '../../link'
import { ARROW_SIZE, contains, joined, type Point, putIn, whole } from '../pixels'
import type { Rect, Size } from '../rfb'
import { FULL_SIZE, type Picture, type Screen } from '../screen'
import {
  type AppWindow,
  changedArea,
  DIALOG_BUTTON,
  dockIcons,
  drawScene,
  exampleWindows,
  frameOf,
  minimizeButton,
  PICTURE_SIDE,
  type Scene,
  shownWindows,
  showsDialog,
} from './scene'
import { type Desk, Viewer } from './viewer'

interface Setup {
  owner: string
  /** With it a system dialog stands on the screen, until somebody presses its button. */
  answerDialog: (() => void) | null
  onFault(error: unknown): void
}

const MAX_TEXT_LENGTH = 20_000
const BACKSPACE = 0xff08
const UNICODE_KEYSYMS = 0x1000000
/** Control, and Alt, which stands for a Mac's Command. */
const COMMAND_KEYS = [0xffe3, 0xffe4, 0xffe9]
const WRITING_KEYS: Record<number, string> = { 65289: '  ', 65293: '\n' }

function characterOf(keysym: number): string {
  const isUnicode = keysym > UNICODE_KEYSYMS && keysym <= UNICODE_KEYSYMS + 0x10ffff
  return isUnicode || keysym < 256 ? String.fromCodePoint(keysym % UNICODE_KEYSYMS) : (WRITING_KEYS[keysym] ?? '')
}

const loadSharp = async () => (await import('sharp')).default

export class DrawnScreen implements Screen, Desk {
  picture: Picture = { ...FULL_SIZE, pixels: Buffer.alloc(FULL_SIZE.width * FULL_SIZE.height * 4) }
  pointer: Desk['pointer'] = { x: 0, y: 0, movedBy: null }
  clipboard: string | Buffer = ''
  readonly scene: Scene
  private readonly viewers = new Set<Viewer>()
  private stale: Rect | null = null
  private painting = Promise.resolve()

  private constructor(private readonly setup: Setup) {
    const { owner, answerDialog } = setup
    this.scene = { ...FULL_SIZE, owner, windows: exampleWindows(), alone: null, hasDialog: answerDialog !== null }
  }

  static async start(setup: Setup): Promise<DrawnScreen> {
    const screen = new DrawnScreen(setup)
    await screen.repaint()
    return screen
  }

  connect(link: Link, mayControl: () => boolean) {
    const viewer = new Viewer(link, this, mayControl)
    this.viewers.add(viewer)
    link.onClose(() => this.viewers.delete(viewer))
    return (message: Buffer) => viewer.receive(message)
  }

  apps = (): RemoteApp[] =>
    this.scene.windows
      .map(({ appId, name, pid, minimized, category }) => ({ appId, name, pid, minimized, category }))
      .sort((a, b) => b.pid - a.pid)

  show(appId: string | null, { width, height }: Size): Promise<void> {
    const app = this.scene.windows.find((each) => each.appId === appId)
    if (app) this.raise(app)
    Object.assign(this.scene, { alone: appId, width, height })
    return this.repaint()
  }

  capture = async () => this.painting.then(() => this.picture)

  readClipboardImage = async () => (typeof this.clipboard === 'string' ? null : this.clipboard)

  async writeClipboardImage(png: Buffer): Promise<void> {
    this.clipboard = png
  }

  close(): void {}

  press(viewer: Viewer, keysym: number): void {
    const app = shownWindows(this.scene).at(-1)
    if (!app || showsDialog(this.scene)) return
    const character = characterOf(keysym)
    if (COMMAND_KEYS.some((key) => viewer.keysDown.has(key))) {
      if (character === 'c') this.copy(app)
      if (character === 'v') viewer.afterText(() => this.paste(app))
    } else if (keysym === BACKSPACE) this.write(app, app.text.replace(/.$/su, ''))
    else if (character) this.write(app, app.text + character)
  }

  point(viewer: Viewer, at: Point, isPress: boolean): void {
    const area = joined({ ...this.pointer, ...ARROW_SIZE }, { ...at, ...ARROW_SIZE }, this.picture)
    this.pointer = { ...at, movedBy: viewer }
    for (const each of this.viewers) each.redraw(area)
    if (isPress) this.click(at)
  }

  private click(at: Point): void {
    const { scene } = this
    const shown = shownWindows(scene)
    const hit = shown.findLast((app) => contains(frameOf(scene, app), at))
    const chosen = hit ?? dockIcons(scene).find(([, icon]) => contains(icon, at))?.[0]
    if (showsDialog(scene)) {
      if (!contains(DIALOG_BUTTON, at)) return
      scene.hasDialog = false
      this.setup.answerDialog?.()
    } else if (hit && contains(minimizeButton(frameOf(scene, hit)), at)) hit.minimized = true
    else if (chosen && chosen !== shown.at(-1)) this.raise(chosen)
    else return
    void this.repaint()
  }

  private raise(app: AppWindow): void {
    app.minimized = false
    this.scene.windows = [...this.scene.windows.filter((other) => other !== app), app]
  }

  private write(app: AppWindow, text: string): void {
    const before = app.text
    app.text = text.slice(-MAX_TEXT_LENGTH)
    void this.repaint(changedArea(frameOf(this.scene, app), before, app.text))
  }

  /** Nothing can be selected, so it takes the last line. */
  private copy({ text }: AppWindow): void {
    const line = text.trimEnd().split('\n').at(-1) ?? ''
    this.clipboard = line
    for (const viewer of this.viewers) if (viewer.mayControl()) viewer.offerText(line)
  }

  private paste(app: AppWindow): void {
    const { clipboard } = this
    if (typeof clipboard === 'string') this.write(app, app.text + clipboard)
    else
      loadSharp()
        .then((sharp) => sharp(clipboard).resize(PICTURE_SIDE, PICTURE_SIDE, { fit: 'inside' }).png().toBuffer())
        .then((picture) => {
          app.picture = picture
          return this.repaint()
        })
        .catch(() => {})
  }

  /** Changes that come while one is being painted are painted together. */
  private repaint(area = whole(this.scene)): Promise<void> {
    this.stale = joined(this.stale, area, this.scene)
    this.painting = this.painting.then(() => this.paint()).catch(this.setup.onFault)
    return this.painting
  }

  private async paint(): Promise<void> {
    const sharp = await loadSharp()
    const { width, height } = this.scene
    if (!this.stale) return
    const isResized = width !== this.picture.width || height !== this.picture.height
    const area = isResized ? whole(this.scene) : this.stale
    this.stale = null
    const pixels = await sharp(Buffer.from(drawScene(this.scene, area)))
      .ensureAlpha()
      .raw()
      .toBuffer()
    if (isResized) this.picture = { width, height, pixels }
    else putIn(this.picture, area, pixels)
    for (const viewer of this.viewers) viewer.redraw(area)
  }
}
