import { once } from 'node:events'
import { createRequire } from 'node:module'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { WebSocketServer } from 'ws'
import { DIRECT } from '../../e2e/browser'
import { openComputer } from '../../e2e/computer'
import type { Product } from '../../e2e/harness'
import { setRuntime } from '../../server/remote/records'
import { startShell } from '../../server/remote/terminal/programs'
import { computers, people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'.repeat(2)

async function medianEcho(page: Page): Promise<number> {
  await page.locator('.xterm-rows').getByText('$').first().waitFor()
  const samples = []
  for (const [index, letter] of [...LETTERS].entries()) {
    // Each key comes at another moment between two frames, as typed ones do.
    await sleep(50 + Math.random() * 17)
    const sight = { selector: '.xterm-rows', text: LETTERS.slice(0, index + 1) }
    samples.push(await timeFromInput(page, 'keydown', sight, () => page.keyboard.press(letter)))
  }
  await page.keyboard.press('Control+U')
  await page.locator('.xterm-rows').getByText(LETTERS).waitFor({ state: 'detached' })
  return percentile(samples, 0.5)
}

async function measureProduct({ server }: Product, page: Page): Promise<number[]> {
  await openComputer(page, 'terminal')
  await page.getByText(/^Direct/).waitFor()
  const direct = await medianEcho(page)
  server.write(() => setRuntime(server.app, computers.desk, { direct: false }))
  await page.reload()
  await openComputer(page, 'terminal')
  await page.getByText('Relayed').waitFor()
  return [direct, await medianEcho(page)]
}

/** The same emulator and the same shell, with only a socket between them. */
async function measureBare({ server }: Product, page: Page): Promise<number[]> {
  const sockets = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  sockets.on('connection', (socket) => {
    const console = { print: (text: string) => socket.send(text), exit() {} }
    const shell = startShell(console, join(server.dataDir, 'bare'), server.dataDir, { cols: 130, rows: 45 })
    socket.on('message', (data) => shell.input(String(data))).on('close', () => shell.kill?.())
  })
  await once(sockets, 'listening')
  const { resolve } = createRequire(import.meta.url)
  await page.route('**/bare-terminal', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<!doctype html><body>' }),
  )
  await page.goto(`${server.url}/bare-terminal`)
  await page.addScriptTag({ path: resolve('@xterm/xterm') })
  await page.addStyleTag({ path: resolve('@xterm/xterm/css/xterm.css') })
  await page.evaluate(`{
    const terminal = new Terminal({ cols: 130, rows: 45, fontSize: 13, lineHeight: 1.32, cursorBlink: true })
    const socket = new WebSocket('ws://127.0.0.1:${(sockets.address() as AddressInfo).port}')
    terminal.open(document.body)
    terminal.focus()
    terminal.onData((data) => socket.send(data))
    socket.onmessage = ({ data }) => terminal.write(data)
    null
  }`)
  const echo = await medianEcho(page)
  await page.close()
  sockets.close()
  return [echo, echo]
}

export const terminal: Figure = {
  lines: ['direct', 'relayed'].map((road) => ({
    what: `key to painted echo, ${road}, median`,
    unit: 'ms',
    bar: { atMost: (bare: number) => bare * 1.5 },
  })),
  async measure(product) {
    const context = { ...DIRECT, permissions: [...(DIRECT.permissions ?? []), 'local-network-access'] }
    const page = await product.open({ as: people.owner, context, prepare: addStopwatch })
    return ((await page.title()) === 'Bare chat' ? measureBare : measureProduct)(product, page)
  },
}
