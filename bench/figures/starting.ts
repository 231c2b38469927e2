import type { Page } from 'playwright-core'
import { loadedUntilChat, MOST_KB, MOST_SCRIPT_KB, scriptsOf, totalOf } from '../../e2e/weight'
import { conversations, people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile } from '../stopwatch'

const STARTS = 7

export const weight: Figure = {
  lines: [
    { what: 'page, scripts, styles and texts until a person can chat', unit: 'kB', bar: { atMost: MOST_KB } },
    { what: 'the scripts among them', unit: 'kB', bar: { atMost: MOST_SCRIPT_KB } },
    { what: 'the scripts once a formatted message is shown', unit: 'kB' },
  ],
  async measure(product) {
    const plain = await loadedUntilChat(product)
    const formatted = await loadedUntilChat(product, 'Good **morning**')
    return [totalOf(plain), totalOf(scriptsOf(plain)), totalOf(scriptsOf(formatted))]
  },
}

declare global {
  var chatIsUsable: Promise<number>
}

/** Runs in the page: a person who presses "Chats" and a conversation the moment that each appears. */
function hurryToChat(conversationId: string) {
  const steps = [
    () =>
      [...document.querySelectorAll<HTMLElement>('nav button')].find((each) => each.textContent.startsWith('Chats')),
    () => document.querySelector<HTMLElement>(`[data-stop="${conversationId}"]`),
  ]
  globalThis.chatIsUsable = new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      for (let next = steps[0]?.(); next; next = steps[0]?.()) {
        steps.shift()
        next.click()
      }
      if (steps.length) return
      observer.disconnect()
      resolve(whenShown({ selector: 'body:has(.rich-input) [role="log"]:not(:has([data-unparsed])) article' }))
    })
    observer.observe(document, { childList: true, subtree: true })
  })
}

async function prepare(page: Page) {
  await addStopwatch(page)
  await page.addInitScript(hurryToChat, conversations.launch)
}

export const start: Figure = {
  lines: [
    { what: 'cold start to a usable chat (median)', unit: 'ms', bar: { atMost: 700 } },
    { what: 'warm start to a usable chat (median)', unit: 'ms', bar: { atMost: 300 } },
    // The second visit pays for it that the browser keeps the compiled scripts.
    { what: 'every start after that (median)', unit: 'ms' },
  ],
  async measure({ open }) {
    const [cold, warm, later]: [number[], number[], number[]] = [[], [], []]
    for (let round = 0; round < STARTS; round++) {
      const page = await open({ as: people.owner, prepare })
      cold.push(await page.evaluate(() => chatIsUsable))
      await page.reload()
      warm.push(await page.evaluate(() => chatIsUsable))
      await page.reload()
      later.push(await page.evaluate(() => chatIsUsable))
      await page.close()
    }
    return [cold, warm, later].map((times) => percentile(times, 0.5))
  },
}
