// `npm run bench` measures every figure; `npm run bench -- key send` only those.
import { mkdtempSync, rmSync } from 'node:fs'
import { loadavg, tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { launchBrowser } from '../e2e/browser'
import { startProduct } from '../e2e/harness'
import { rfbPackage } from '../scripts/build/rfb-package'
import { key, opening, send } from './figures/answering'
import { anyMessage } from './figures/any-message'
import { board } from './figures/boards'
import { call } from './figures/calls'
import { desktop } from './figures/desktop'
import { writing } from './figures/documents'
import { files } from './figures/files'
import { flood, heap, scroll } from './figures/lasting'
import { appPages, companyPages, consolePages } from './figures/pages'
import { sheet } from './figures/previews'
import { start, weight } from './figures/starting'
import { terminal } from './figures/terminal'
import type { Figure } from './stage'
import { printHead, printLine } from './table'

const FIGURES: Record<string, Figure> = {
  weight,
  start,
  opening,
  key,
  send,
  scroll,
  flood,
  heap,
  message: anyMessage,
  pages: appPages,
  company: companyPages,
  console: consolePages,
  board,
  writing,
  sheet,
  desktop,
  call,
  files,
  terminal,
}

const asked = process.argv.slice(2)
if (asked.some((name) => !Object.hasOwn(FIGURES, name))) {
  console.error(`The figures are: ${Object.keys(FIGURES).join(', ')}`)
  process.exit(2)
}

const bareDir = mkdtempSync(join(tmpdir(), 'kovra-bare-'))
const browser = await launchBrowser()

async function measure(figure: Figure, options?: { clientDir: string }): Promise<number[]> {
  const own = await figure.launch?.()
  const product = await startProduct({ layers: figure.layers ?? [], ...options }, own ?? browser)
  const values = await figure.measure(product).finally(() => product.stop().finally(() => own?.close()))
  if (product.crashes.length) throw new Error(product.crashes.join('\n'))
  return values
}

try {
  const root = fileURLToPath(new URL('bare', import.meta.url))
  await build({ root, configFile: false, plugins: [rfbPackage()], logLevel: 'error', build: { outDir: bareDir } })
  printHead()
  for (const [name, figure] of Object.entries(FIGURES)) {
    if (asked.length && !asked.includes(name)) continue
    const values = await measure(figure)
    const bare = figure.launch || figure.layers ? [] : await measure(figure, { clientDir: bareDir })
    const held = figure.lines.map((line, index) => printLine(name, line, values[index], bare[index]))
    if (held.includes(false)) process.exitCode = 1
  }
  console.log(
    `\nLoad of this machine in the last minutes: ${loadavg()
      .map((load) => load.toFixed(1))
      .join(', ')}`,
  )
} finally {
  await browser.close()
  rmSync(bareDir, { recursive: true, force: true })
}
