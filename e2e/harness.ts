// The built client in a real browser, against a local server of its own.
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core'
import type { Locale } from '@/catalogues/keys'
import { startTestServer } from '../server/testing'
import { DESKTOP, launchBrowser, PHONE } from './browser'

/** Chromium may never confirm the end of a page that is closed while it reloads. That one ends with the browser. */
const CLOSING_MS = 10_000

export interface Visit {
  /** Who is signed in; nobody without it. */
  as?: { email: string }
  company?: string
  /** English unless said otherwise. */
  locale?: Locale
  dark?: boolean
  phone?: boolean
  /** What follows the origin. */
  path?: string
  /** On the device before the first load. */
  storage?: Record<string, string>
  context?: BrowserContextOptions
  /** Runs before the first load: the place for stand-ins of the desktop bridge and the phone's plug-ins. */
  prepare?(page: Page): unknown
}

export type Product = Awaited<ReturnType<typeof startProduct>>

export async function startProduct(options: Parameters<typeof startTestServer>[0] = {}, sharedBrowser?: Browser) {
  const clientDir = fileURLToPath(new URL('../dist', import.meta.url))
  const [server, browser] = await Promise.all([
    startTestServer({ clientDir, ...options }),
    sharedBrowser ?? launchBrowser(),
  ])
  // The example's reminder is due two minutes after the start: its toast would cover what a slow journey wants to press.
  const { events } = server.app.db
  server.write(() => events.all().map((event) => events.update(event, { reminderMinutesBefore: null })))
  const contexts: BrowserContext[] = []
  /** What any page has thrown and nobody caught, and what the content security policy has blocked. */
  const crashes: string[] = []

  /** Each call is a device of its own. */
  async function open({ as, company, locale = 'en', dark, phone, path = '/', storage, context, prepare }: Visit = {}) {
    const session = as && (await server.signIn(as.email, company))
    const stored = {
      'mirvox.locale': locale,
      ...(session && { 'mirvox.auth.token': session.token, 'mirvox.auth.company': session.companyId }),
      ...storage,
    }
    const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
    const device = await browser.newContext({
      ...(phone ? PHONE : DESKTOP),
      colorScheme: dark ? 'dark' : 'light',
      storageState: { cookies: [], origins: [{ origin: server.url, localStorage }] },
      ...context,
    })
    contexts.push(device)
    device.setDefaultTimeout(20_000)
    device.on('weberror', (crash) => crashes.push(crash.error().stack ?? String(crash.error())))
    device.on('console', (line) => line.text().includes('Content Security Policy') && crashes.push(line.text()))
    // tsx wraps named functions in this helper, also those that are sent to the page.
    await device.addInitScript('globalThis.__name = (named) => named')
    const page = await device.newPage()
    await prepare?.(page)
    await page.goto(server.url + path)
    return page
  }

  async function stop() {
    const closed = Promise.all(contexts.map((device) => device.close()))
    await Promise.race([closed, sleep(CLOSING_MS, null, { ref: false })])
    await Promise.all([server.stop(), sharedBrowser || browser.close()])
  }

  return { server, open, crashes, stop }
}
