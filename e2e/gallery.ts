import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { createServer } from 'vite'
import { beforeAll, onTestFinished } from 'vitest'
import { DESKTOP, launchBrowser } from './browser'

/** Serves the widget gallery for the tests of a file. The returned function opens it in English. */
export function serveGallery() {
  let browser: Browser
  let address: string | undefined

  beforeAll(async () => {
    // A cache of its own, filled from the gallery's imports before the first request is answered:
    // a dependency that is found later reloads the page in the middle of a test.
    const cacheDir = await mkdtemp(join(tmpdir(), 'kovra-gallery-'))
    const server = await createServer({
      cacheDir,
      logLevel: 'error',
      optimizeDeps: { entries: ['gallery.html'] },
      server: { host: '127.0.0.1', port: 0, watch: null, hmr: false },
    })
    await server.listen()
    address = server.resolvedUrls?.local[0]
    browser = await launchBrowser()
    return async () => {
      await Promise.all([browser.close(), server.close()])
      await rm(cacheDir, { recursive: true, force: true })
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
