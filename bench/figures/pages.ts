// How long each page of the navigation takes to open, with all example data.
import { setTimeout as sleep } from 'node:timers/promises'
import type { Locator, Page } from 'playwright-core'
import type { Product, Visit } from '../../e2e/harness'
import { people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const ROUNDS = 4
const PAUSE_MS = 400
const LOADED = 'main:not(:has([aria-busy="true"], .kv-skeleton))'

interface Tour extends Visit {
  /** What leads to each page. The first is where the tour begins. */
  entries(page: Page): Promise<Locator[]>
}

async function begin({ open }: Product, { entries, ...visit }: Tour) {
  const page = await open({ ...visit, locale: 'zh-CN', prepare: addStopwatch })
  await page.waitForSelector(LOADED)
  await sleep(2000)
  const [start, ...others] = await entries(page)
  return { page, stops: start ? [...others, start] : [] }
}

/** A page is there when its last words are. They are learnt on another device, so that this one's cache stays cold. */
async function lastWordsOf(product: Product, tour: Tour): Promise<string[]> {
  const { page, stops } = await begin(product, tour)
  const found = []
  for (const stop of stops) {
    const before = (await page.locator('main').textContent()) ?? ''
    await stop.click()
    await sleep(1000)
    const lines = (await page.locator(LOADED).innerText()).split(/[\n\t]/)
    const words = lines.findLast((line) => /^[^\d\s]{2,}$/.test(line) && !before.includes(line))
    if (!words) throw new Error(`Nothing tells "${await stop.innerText()}" from the page before it`)
    found.push(words)
  }
  await page.close()
  return found
}

const pagesOf = (what: string, tour: Tour): Figure => ({
  lines: [
    { what: `${what}, first opening (95 of 100)`, unit: 'ms', bar: { atMost: 250 } },
    { what: `${what}, later openings (95 of 100)`, unit: 'ms', bar: { atMost: 100 } },
  ],
  layers: ['harbor', 'history', 'crowd'],
  async measure(product) {
    const words = await lastWordsOf(product, tour)
    const { page, stops } = await begin(product, tour)
    const [first, later]: [number[], number[]] = [[], []]
    for (let round = 0; round < ROUNDS; round++) {
      for (const [index, stop] of stops.entries()) {
        const time = await timeFromInput(page, 'click', { selector: LOADED, text: words[index] }, () => stop.click())
        const times = round ? later : first
        times.push(time)
        await sleep(PAUSE_MS)
      }
    }
    return [percentile(first, 0.95), percentile(later, 0.95)]
  },
})

const appEntries = (page: Page) => page.getByRole('navigation').getByRole('button')

export const appPages = pagesOf('a page of the app', { as: people.owner, entries: (page) => appEntries(page).all() })

export const companyPages = pagesOf('a tab of the company’s console', {
  as: people.owner,
  async entries(page) {
    await appEntries(page).last().click()
    await page.getByRole('tab').first().waitFor()
    return page.getByRole('tablist').first().getByRole('tab').all()
  },
})

export const consolePages = pagesOf('a page of the operators’ console', {
  as: people.operator,
  path: '/admin',
  entries: (page) => page.getByRole('navigation').getByRole('link').all(),
})
