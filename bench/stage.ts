import type { Browser, Locator, Page } from 'playwright-core'
import { atRest, messagesOn, openChat } from '../e2e/chat'
import type { Product } from '../e2e/harness'
import type { Layer } from '../server/seed/layers'
import { conversations, people } from '../server/testing'
import { addStopwatch } from './stopwatch'

export const HISTORY = 10_000

/** Neither has an employee, who would answer. */
export const SHORT_CHAT = conversations.empty
export const LONG_CHAT = conversations.withAdmin

/** One line of the table. `bar` may go by what the bare page measured. */
export interface Line {
  what: string
  unit: string
  bar?: { atMost: number | ((bare: number) => number) } | { atLeast(bare: number): number }
}

/** Measured once on the product and once on the bare page, by the same steps; a value for each line. */
export interface Figure {
  lines: Line[]
  /** For a figure that needs devices. It gets a browser of its own, and the bare page has nothing to compare. */
  launch?(): Promise<Browser>
  /** For a figure over more than the base examples. The bare page has nothing to compare. */
  layers?: Layer[]
  measure(product: Product): Promise<number[]>
}

export async function openShortChat(product: Product): Promise<Page> {
  const page = await product.open({ as: people.owner, prepare: addStopwatch })
  await openChat(page, SHORT_CHAT)
  return page
}

/** Before any older page is loaded. */
export async function openLongChat(product: Product): Promise<Page> {
  product.server.fill(LONG_CHAT, HISTORY)
  const page = await product.open({ as: people.owner, prepare: addStopwatch })
  await (await openChat(page, LONG_CHAT)).getByText(`No. ${HISTORY}`).waitFor()
  await atRest(messagesOn(page))
  return page
}

/** Pages back to the first message, as a reader would, and returns to the newest. */
export async function loadHistory(page: Page): Promise<Page> {
  const list = messagesOn(page)
  await list.evaluate(async (box) => {
    while (!box.matches('[data-beginning], :has(.kv-divider)')) {
      box.scrollTop = 0
      await new Promise(requestAnimationFrame)
    }
  })
  for (let attempt = 0; attempt < 3; attempt++) {
    await list.evaluate((box) => box.scrollTo(0, box.scrollHeight))
    await atRest(list)
  }
  return page
}

export const openWholeHistory = async (product: Product) => loadHistory(await openLongChat(product))

const SCROLL_PX_PER_FRAME = 150
const SCROLL_FRAMES = 600

export const framesPerSecond = (list: Locator, direction: 'up' | 'down') =>
  list.evaluate(
    async (box, { step, frames }) => {
      const start = await new Promise(requestAnimationFrame)
      for (let frame = 0; frame < frames; frame++) {
        box.scrollTop += step
        await new Promise(requestAnimationFrame)
      }
      return (frames * 1000) / (performance.now() - start)
    },
    { step: direction === 'up' ? -SCROLL_PX_PER_FRAME : SCROLL_PX_PER_FRAME, frames: SCROLL_FRAMES },
  )
