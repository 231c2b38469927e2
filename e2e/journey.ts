import type { Browser } from 'playwright-core'
import { expect, test } from 'vitest'
import type { TestServer } from '../server/testing'
import { launchBrowser } from './browser'
import { type Product, startProduct } from './harness'

interface Fixtures {
  browser: Browser
  product: Product
  server: TestServer
  open: Product['open']
}

/** A test with a freshly seeded product. It also fails when a page throws something that nobody catches. */
export const journey = test.extend<Fixtures>({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: Vitest reads what a fixture needs from this pattern
    async ({}, use) => {
      const browser = await launchBrowser()
      await use(browser)
      await browser.close()
    },
    { scope: 'file' },
  ],
  async product({ browser }, use) {
    const product = await startProduct({}, browser)
    await use(product)
    await product.stop()
    expect(product.crashes).toEqual([])
  },
  server: ({ product }, use) => use(product.server),
  open: ({ product }, use) => use(product.open),
})
