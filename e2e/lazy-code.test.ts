import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { tables } from '@/catalogues/tables'
import { people } from '../server/testing'
import { journey } from './journey'

const SETTINGS_CODE = '**/me-view-*.js'
const KEYS = new Set(Object.values(tables.en).flatMap(Object.keys))

async function openSettings(page: Page) {
  await page.locator('.kv-titlebar').getByText(people.owner.name).click()
  await page.getByRole('button', { name: 'Personal settings' }).click()
}

for (const isCarried of [true, false]) {
  const title = isCarried
    ? 'a lazy page brings its own texts, in both languages'
    : 'texts that the build could not foresee are fetched, and no key shows meanwhile'
  journey(title, async ({ open }) => {
    const fetchedTables: string[] = []
    const page = await open({
      as: people.owner,
      async prepare(page) {
        page.on('request', (request) => fetchedTables.push(...(request.url().match(/(?<=\/)(en|zh-CN)(?=-)/g) ?? [])))
        if (isCarried) return
        await page.route(SETTINGS_CODE, async (route) => {
          const body = (await (await route.fetch()).text()).replace('addTexts(', 'void(')
          await route.fulfill({ body, contentType: 'text/javascript' })
        })
      },
    })
    const shown = await page.evaluateHandle(() => {
      const texts = new Set<string>()
      new MutationObserver(() => {
        for (const element of document.querySelectorAll('main *')) texts.add(element.textContent)
      }).observe(document.body, { subtree: true, characterData: true, childList: true })
      return texts
    })
    await openSettings(page)
    await page.getByRole('main').getByText('Preferences', { exact: true }).click()
    await page.getByRole('combobox', { name: 'Language' }).click()
    await page.getByRole('option', { name: '简体中文' }).click()
    await page.getByRole('combobox', { name: '语言' }).waitFor()

    await expect.poll(() => fetchedTables).toEqual(isCarried ? ['en', 'zh-CN'] : ['en', 'en', 'zh-CN', 'zh-CN'])
    expect((await shown.evaluate((texts) => [...texts])).filter((text) => KEYS.has(text))).toEqual([])
  })
}

journey('code that a new release took away reloads the page, once', async ({ open, server }) => {
  const page = await open({
    as: people.owner,
    prepare: (page) => page.route(SETTINGS_CODE, (route) => route.fulfill({ status: 404 })),
  })
  // As behind a cache: whoever asks hears of the new release, yet a reload brings the old one.
  await page.route(`${server.url}/`, (route) =>
    route.request().isNavigationRequest()
      ? route.continue()
      : route.fulfill({ body: '<script type="module" src="/assets/index-next.js"></script>' }),
  )
  await Promise.all([page.waitForEvent('load'), openSettings(page)])

  const samePage = await page.evaluateHandle(() => 'still here')
  await Promise.all([
    page.waitForEvent('requestfinished', (each) => each.url() === `${server.url}/`),
    openSettings(page),
  ])
  await page.getByRole('alert').getByText("Can't reach the server").waitFor()
  await page
    .getByRole('navigation')
    .getByRole('button', { name: /^Chats/ })
    .click()
  expect(await samePage.evaluate((text) => text)).toBe('still here')
})

journey('a page whose code met an outage opens by itself when the server is back', async ({ open, server }) => {
  const page = await open({ as: people.owner, prepare: (page) => page.route(SETTINGS_CODE, (route) => route.abort()) })
  await openSettings(page)
  await page.getByRole('main').getByRole('button', { name: 'Retry' }).waitFor()
  await page.unroute(SETTINGS_CODE)
  server.cutSockets()
  await page.getByRole('main').getByText('Preferences', { exact: true }).waitFor()
})
