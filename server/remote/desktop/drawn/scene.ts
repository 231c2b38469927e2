// What the drawn desktop looks like, as SVG: four windows over a landscape, each a pad that takes text.
import type { RemoteApp } from '@/core/api/computers/desktops'
import type { Rect, Size } from '../rfb'

export interface AppWindow extends RemoteApp {
  /** Where it stands on the whole desktop. */
  frame: Rect
  tint: string
  text: string
  /** A pasted picture, as a small PNG. */
  picture?: Buffer
}

export interface Scene extends Size {
  owner: string
  /** From the back to the front. */
  windows: AppWindow[]
  /** The application that fills the screen. */
  alone: string | null
  hasDialog: boolean
}

const TITLE_HEIGHT = 40
const PADDING = 20
const LINE_HEIGHT = 26
const CELL_WIDTH = 10
export const PICTURE_SIDE = 160

export const DIALOG_BUTTON: Rect = { x: 560, y: 420, width: 160, height: 36 }

const window = (pid: number, appId: string, name: string, tint: string, box: number[], text: string): AppWindow => {
  const [x = 0, y = 0, width = 0, height = 0] = box
  return { appId, name, pid, minimized: false, tint, text, frame: { x, y, width, height } }
}

export const exampleWindows = (): AppWindow[] => [
  { ...window(4101, 'mail', 'Mail', '#7B6AA8', [330, 150, 620, 440], 'To:\nSubject:\n'), minimized: true },
  window(
    4102,
    'sheets',
    'Sheets',
    '#5E9B76',
    [810, 64, 420, 300],
    'No.   Item        ml     g\n02    青釉盖碗    150    236\n03    松烟急须    180    262\n11    竹节公道杯  210    198\n',
  ),
  {
    ...window(
      4103,
      'assistant',
      'Assistant',
      '#4A8CAD',
      [810, 388, 420, 276],
      '12 pages read, 3 changed.\nWhat next?\n\n> ',
    ),
    category: 'ai',
  },
  window(
    4104,
    'notes',
    'Notes',
    '#C8934A',
    [56, 64, 730, 600],
    'This desktop is drawn by the local server.\nTake over, click a window and type.\n接管之后，点一个窗口就可以打字、粘贴。\n\n',
  ),
]

export const frameOf = ({ alone, width, height }: Scene, { frame }: AppWindow): Rect =>
  alone ? { x: 0, y: 0, width, height } : frame

export const shownWindows = ({ windows, alone }: Scene) =>
  windows.filter(({ appId, minimized }) => !minimized && appId === (alone ?? appId))

export const minimizeButton = ({ x, y, width }: Rect): Rect => ({ x: x + width - 40, y, width: 40, height: 40 })

/** The dock keeps its order whichever window is in front. */
export const dockIcons = ({ windows, alone }: Scene): [AppWindow, Rect][] =>
  (alone ? [] : windows.toSorted((a, b) => b.pid - a.pid)).map((app, place) => [
    app,
    { x: 534 + place * 56, y: 732, width: 44, height: 44 },
  ])

const cellsOf = (character: string) => ((character.codePointAt(0) ?? 0) >= 0x2e80 ? 2 : 1)

/** The last lines that fit, each character with its column. */
function layOut(text: string, { width, height }: Size) {
  const columns = Math.floor((width - 2 * PADDING) / CELL_WIDTH)
  let line = { cells: [] as [string, number][], end: 0 }
  const lines = [line]
  for (const character of text) {
    if (character === '\n' || line.end + cellsOf(character) > columns) {
      line = { cells: [], end: 0 }
      lines.push(line)
    }
    if (character === '\n') continue
    line.cells.push([character, line.end])
    line.end += cellsOf(character)
  }
  return lines.slice(-Math.floor((height - TITLE_HEIGHT - 2 * PADDING) / LINE_HEIGHT))
}

const lineTop = (frame: Rect, row: number) => frame.y + TITLE_HEIGHT + PADDING + row * LINE_HEIGHT

/** What must be drawn again after the text has changed: most often one line. */
export function changedArea(frame: Rect, before: string, after: string): Rect {
  const [old = [], fresh = []] = [before, after].map((text) => layOut(text, frame).map(({ cells }) => cells.join()))
  const rows = Math.max(old.length, fresh.length)
  const differing = fresh.findIndex((line, row) => line !== old[row])
  const first = Math.min(differing < 0 ? rows : differing, old.length - 1, fresh.length - 1)
  return { ...frame, y: lineTop(frame, first), height: (rows - first) * LINE_HEIGHT }
}

/** What XML cannot hold becomes a space. */
const escaped = (text: string) =>
  text.replace(/[\p{Cc}\p{Cs}\uFFFE\uFFFF]/gu, ' ').replace(/[<>&]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const rect = ({ x, y, width, height }: Rect, radius: number, fill: string, opacity = 1) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}" opacity="${opacity}"/>`

const label = (x: number, y: number, text: string, look = 'fill="#17232E"') =>
  `<text x="${x}" y="${y}" font-family="sans-serif" font-size="14" ${look}>${escaped(text)}</text>`

const CENTRED_WHITE = 'fill="#fff" font-weight="bold" text-anchor="middle"'

function drawWindow(scene: Scene, app: AppWindow, isFront: boolean, area: Rect): string {
  const frame = frameOf(scene, app)
  const { x, y, width, height } = frame
  const radius = scene.alone ? 0 : 10
  const lines = layOut(app.text, frame).map(({ cells, end }, row, { length }) => {
    const top = lineTop(frame, row)
    if (top >= area.y + area.height || top + LINE_HEIGHT <= area.y) return ''
    const left = (column: number) => x + PADDING + column * CELL_WIDTH
    const letters = cells.map(
      ([letter, column]) => `<text x="${left(column)}" y="${top + 19}">${escaped(letter)}</text>`,
    )
    const hasCaret = isFront && row === length - 1
    return letters.join('') + (hasCaret ? rect({ x: left(end), y: top + 3, width: 2, height: 20 }, 0, '#2563EB') : '')
  })
  const corner = `x="${x + width - PADDING - PICTURE_SIDE}" y="${y + height - PADDING - PICTURE_SIDE}"`
  return [
    rect({ x: x - 1, y: y - 1, width: width + 2, height: height + 5 }, radius + 2, '#17232E', 0.14),
    rect(frame, radius, isFront ? '#E9EEF1' : '#F4F6F8'),
    rect({ ...frame, y: y + TITLE_HEIGHT, height: height - TITLE_HEIGHT }, radius, '#fff'),
    rect({ x: x + PADDING, y: y + 14, width: 12, height: 12 }, 6, app.tint),
    label(x + PADDING + 22, y + 25, app.name, 'fill="#17232E" font-weight="bold"'),
    rect({ x: x + width - 27, y: y + 19, width: 14, height: 2 }, 1, '#596C7E'),
    app.picture &&
      `<image ${corner} width="${PICTURE_SIDE}" height="${PICTURE_SIDE}" href="data:image/png;base64,${app.picture.toString('base64')}"/>`,
    `<g font-family="monospace" font-size="16.5" fill="#17232E">${lines.join('')}</g>`,
  ].join('')
}

const drawLandscape = ({ owner }: Scene) =>
  [
    rect({ x: 0, y: 0, width: 2048, height: 2048 }, 0, '#9DB9C8'),
    '<path d="M0 560C200 420 330 470 520 540S900 400 1280 500V800H0Z" fill="#84A4B4"/>',
    '<path d="M0 680C260 590 520 720 800 660S1120 590 1280 630V800H0Z" fill="#6C8C99"/>',
    rect({ x: 0, y: 0, width: 2048, height: 28 }, 0, '#fff', 0.7),
    label(18, 19, owner, 'fill="#17232E" font-weight="bold"'),
    rect({ x: 522, y: 722, width: 236, height: 64 }, 16, '#fff', 0.6),
  ].join('')

const drawDialog = () =>
  [
    rect({ x: 0, y: 0, width: 2048, height: 2048 }, 0, '#17232E', 0.3),
    rect({ x: 440, y: 320, width: 400, height: 160 }, 14, '#fff'),
    label(640, 376, 'Allow the runtime to record this screen?', 'text-anchor="middle" font-weight="bold"'),
    rect(DIALOG_BUTTON, 8, '#2563EB'),
    label(640, 443, 'Allow 允许', CENTRED_WHITE),
  ].join('')

export const showsDialog = ({ hasDialog, alone }: Scene) => hasDialog && !alone

export function drawScene(scene: Scene, area: Rect): string {
  const { x, y, width, height } = area
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${x} ${y} ${width} ${height}">`,
    drawLandscape(scene),
    ...dockIcons(scene).map(
      ([{ name, tint }, icon]) =>
        rect(icon, 10, tint) + label(icon.x + 22, icon.y + 27, name.slice(0, 1), CENTRED_WHITE),
    ),
    ...shownWindows(scene).map((app, place, { length }) => drawWindow(scene, app, place === length - 1, area)),
    showsDialog(scene) ? drawDialog() : '',
    '</svg>',
  ].join('')
}
