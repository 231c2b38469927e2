// The one file that knows the terminal emulator.
import '@xterm/xterm/css/xterm.css'
import { FitAddon } from '@xterm/addon-fit'
import { Unicode11Addon } from '@xterm/addon-unicode11'
import { type ILink, type ITerminalOptions, Terminal } from '@xterm/xterm'
import { openInNewTab } from '@/core/device/links'
import { linksIn } from './input'

export type Widget = ReturnType<typeof openWidget>

const SHARED_COLOURS = {
  foreground: '#e2e8f0',
  black: '#0f172a',
  red: '#f87171',
  blue: '#60a5fa',
  magenta: '#c084fc',
  cyan: '#22d3ee',
  white: '#e2e8f0',
}

export const LIVE_THEME = {
  ...SHARED_COLOURS,
  background: '#090d16',
  cursor: '#38bdf8',
  selectionBackground: 'rgba(56, 189, 248, 0.28)',
  green: '#34d399',
  yellow: '#fbbf24',
}
export const TRANSCRIPT_THEME = {
  ...SHARED_COLOURS,
  background: '#060911',
  cursor: '#060911',
  selectionBackground: 'rgba(56, 189, 248, 0.35)',
  green: '#4ade80',
  yellow: '#facc15',
}

/** Drawn in software, the GPU renderer takes twice as long as the plain one. */
function hasGraphicsProcessor(): boolean {
  const context = document.createElement('canvas').getContext('webgl2', { failIfMajorPerformanceCaveat: true })
  if (!context) return false
  const renderer = context.getParameter(
    context.getExtension('WEBGL_debug_renderer_info')?.UNMASKED_RENDERER_WEBGL ?? context.RENDERER,
  )
  context.getExtension('WEBGL_lose_context')?.loseContext()
  return !/swiftshader|llvmpipe|software/i.test(renderer)
}

/** A wide character fills two cells, so a place in the text is not yet a column. */
function linksAt(terminal: Terminal, row: number): ILink[] {
  const line = terminal.buffer.active.getLine(row - 1)
  const columns: number[] = []
  let text = ''
  for (let column = 0; line && column < line.length; column++) {
    const cell = line.getCell(column)
    if (cell?.getWidth()) text += cell.getChars() || ' '
    while (columns.length < text.length) columns.push(column + 1)
  }
  return linksIn(text).map(({ address, index }) => ({
    text: address,
    range: { start: { x: columns[index] ?? 1, y: row }, end: { x: columns[index + address.length - 1] ?? 1, y: row } },
    activate: () => openInNewTab(address),
  }))
}

/** It keeps to its element's size; `onFitted` hears each time that it has. */
export function openWidget(element: HTMLElement, options: ITerminalOptions, onFitted?: () => void) {
  const terminal = new Terminal({
    lineHeight: 1.32,
    fontFamily: 'ui-monospace, SFMono-Regular, Menlo, Monaco, Consolas, "Liberation Mono", "PingFang SC", monospace',
    allowProposedApi: true,
    linkHandler: { activate: (_, address) => openInNewTab(address) },
    ...options,
  })
  const fitter = new FitAddon()
  terminal.loadAddon(fitter)
  terminal.loadAddon(new Unicode11Addon())
  terminal.unicode.activeVersion = '11'
  terminal.open(element)
  element.dataset.kept = ''
  terminal.registerLinkProvider({ provideLinks: (row, answer) => answer(linksAt(terminal, row)) })
  let isOpen = true

  // A hidden element has no size, and would shrink the remote terminal to nothing.
  const fit = () => element.clientWidth > 0 && fitter.fit()
  function refit() {
    fit()
    onFitted?.()
  }
  async function drawByGraphicsProcessor() {
    const { WebglAddon } = await import('@xterm/addon-webgl')
    if (!isOpen) return
    const renderer = new WebglAddon()
    renderer.onContextLoss(() => renderer.dispose())
    terminal.loadAddon(renderer)
    await document.fonts.ready
    if (!isOpen) return
    renderer.clearTextureAtlas()
    refit()
  }

  fit()
  const sizes = new ResizeObserver(refit)
  sizes.observe(element)
  if (hasGraphicsProcessor()) drawByGraphicsProcessor().catch(() => {})

  function dispose() {
    isOpen = false
    sizes.disconnect()
    terminal.dispose()
  }
  return { terminal, fit, dispose }
}
