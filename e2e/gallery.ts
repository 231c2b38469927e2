import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { build, preview } from 'vite'
import { beforeAll, onTestFinished } from 'vitest'
import { DESKTOP, launchBrowser } from './browser'

/** Serves the widget gallery for the tests of a file. The returned function opens it in English. */
export function serveGallery() {
  let browser: Browser
  let address: string | undefined

  beforeAll(async () => {
    // Built, since the development server would hand each new page its hundreds of modules one by one.
    const outDir = await mkdtemp(join(tmpdir(), 'kovra-gallery-'))
    const config = { logLevel: 'error', build: { outDir, rolldownOptions: { input: 'gallery.html' } } } as const
    await build(config)
    const server = await preview({ ...config, preview: { host: '127.0.0.1', port: 0 } })
    address = server.resolvedUrls?.local[0]
    browser = await launchBrowser()
    return async () => {
      await Promise.all([browser.close(), server.close()])
      await rm(outDir, { recursive: true, force: true })
    }
  })

  return async function openGallery(query: string, device: BrowserContextOptions = DESKTOP): Promise<Page> {
    const context = await browser.newContext({ locale: 'en-US', ...device })
    onTestFinished(() => context.close())
    await context.addInitScript(() => localStorage.setItem('mirvox.locale', 'en'))
    const page = await context.newPage()
    await page.goto(`${address}gallery.html?${query}`, { timeout: 60_000 })
    await page.getByRole('main').waitFor({ timeout: 60_000 })
    return page
  }
}
