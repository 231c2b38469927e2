// What goes to the remote program as input, and what in its output is a link.

const ESC = '\x1b'

export const PAGE_UP = `${ESC}[5~`
export const PAGE_DOWN = `${ESC}[6~`

export const TERMINAL_KEYS = {
  Esc: ESC,
  Tab: '\t',
  'Ctrl+C': '\x03',
  'Ctrl+D': '\x04',
  '↑': `${ESC}[A`,
  '↓': `${ESC}[B`,
  Enter: '\r',
}
/** Besides Enter, whose key says that it confirms. */
export const APPROVAL_KEYS = { y: 'y\r', n: 'n\r', Esc: ESC, 'Ctrl+C': '\x03' }

/** A terminal's answers about itself: its attributes, its name and its colours. The computer would take them as typed. */
const TERMINAL_REPLY_PATTERN = new RegExp(
  [
    `${ESC}\\[[?>][\\d;]*c`,
    `${ESC}P>\\|[^${ESC}]*${ESC}\\\\`,
    `${ESC}\\]1[012];rgb:[^\x07${ESC}]*(?:\x07|${ESC}\\\\)`,
  ].join('|'),
  'g',
)

export const stripTerminalReplies = (text: string) => text.replace(TERMINAL_REPLY_PATTERN, '')

const MAX_WHEEL_REPORTS = 8

/** The mouse wheel, turned over the middle of the screen. Lines below zero go up. */
export function wheelReports(lines: number, { cols, rows }: { cols: number; rows: number }): string {
  const middle = (cells: number) => Math.max(1, Math.floor(cells / 2))
  return `${ESC}[<${lines < 0 ? 64 : 65};${middle(cols)};${middle(rows)}M`.repeat(
    Math.min(MAX_WHEEL_REPORTS, Math.abs(lines)),
  )
}

export const linksIn = (line: string) =>
  [...line.matchAll(/https?:\/\/[^\s"'<>)\]]*[^\s"'<>)\].,;:]/g)].map(({ 0: address, index }) => ({ address, index }))
