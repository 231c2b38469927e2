import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { type Product, startProduct, type Visit } from './harness'
import { journey } from './journey'

export type Within = Page | Locator

/** For accessibility checks: the shell around the console has its own. */
export const CONSOLE = { within: '.kv-admin' }

export const button = (within: Within, name: string) => within.getByRole('button', { name, exact: true })
export const tab = (page: Page, name: string) => page.getByRole('tab', { name })

export async function openTab(page: Page, name: string) {
  await button(page.getByRole('navigation'), 'Admin').click()
  await tab(page, name).click()
}

/**
 * Journeys that share a product and a `page`, because starting them costs more than a visit to a tab.
 * A tab forgets its state when it is left; each journey must keep to records that no other one counts on.
 */
export const journeyOf = (as: Visit['as']) =>
  journey.extend<{ shared: Product; sharedPage: Page; page: Page }>({
    shared: [
      async ({ browser }, use) => {
        const product = await startProduct({}, browser)
        await use(product)
        await product.stop()
      },
      { scope: 'file' },
    ],
    sharedPage: [async ({ shared }, use) => use(await shared.open({ as })), { scope: 'file' }],
    async page({ shared, sharedPage }, use) {
      await use(sharedPage)
      expect(shared.crashes).toEqual([])
    },
  })
