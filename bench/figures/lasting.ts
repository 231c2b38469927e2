// What a long day does to the page.
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { atRest, messagesOn, watchForJumps } from '../../e2e/chat'
import { conversations, employees, people } from '../../server/testing'
import { mixedText } from '../../server/testing/filler'
import { type Figure, framesPerSecond, LONG_CHAT, loadHistory, openLongChat, openWholeHistory } from '../stage'

export const scroll: Figure = {
  lines: [
    { what: 'fast scroll through 10,000 messages', unit: 'frames/s', bar: { atLeast: (bare) => bare * 0.9 } },
    { what: 'movement when older messages arrive', unit: 'px', bar: { atMost: 0 } },
  ],
  async measure(product) {
    const page = await openLongChat(product)
    const list = messagesOn(page)
    let farthest = 0
    for (let round = 0; round < 5; round++) {
      const older = product.server.intercept(/messages\?.*before=/, { hold: true })
      await list.evaluate((box) => box.scrollTo(0, 200))
      await Promise.all([older.reached, atRest(list)])
      const strayed = await watchForJumps(list)
      const height = await list.evaluate((box) => box.scrollHeight)
      older.release()
      await page.waitForFunction(
        (height) => (document.querySelector('[role="log"]')?.scrollHeight ?? 0) > height + 1000,
        height,
      )
      farthest = Math.max(farthest, await strayed())
    }

    await loadHistory(page)
    return [await framesPerSecond(list, 'up'), farthest]
  },
}

const FLOOD_MESSAGES = 3000
const FLOOD_GAP_MS = 20

/** The browser reports only tasks of 50 ms and more. */
async function countLongTasks(page: Page, during: () => Promise<unknown>): Promise<number> {
  const tasks = await page.evaluateHandle(() => {
    const seen: PerformanceEntry[] = []
    new PerformanceObserver((list) => seen.push(...list.getEntries())).observe({ type: 'longtask' })
    return seen
  })
  await during()
  await atRest(messagesOn(page))
  return tasks.evaluate((seen) => seen.length)
}

export const flood: Figure = {
  lines: ['50 messages a second for a minute', 'a long answer streaming in'].map((what) => ({
    what: `tasks above 50 ms: ${what}`,
    unit: '',
    bar: { atMost: 0 },
  })),
  async measure(product) {
    const { server } = product
    const page = await openWholeHistory(product)
    const messages = await countLongTasks(page, async () => {
      const start = performance.now()
      for (let index = 0; index < FLOOD_MESSAGES; index++) {
        server.say(LONG_CHAT, people.admin.id, `Flood ${index}\n${mixedText(index)}`)
        await sleep(start + index * FLOOD_GAP_MS - performance.now())
      }
      await messagesOn(page)
        .getByText(`Flood ${FLOOD_MESSAGES - 1}`)
        .waitFor()
    })
    const text = Array.from({ length: 160 }, (_, index) => mixedText(index)).join('\n\n')
    const { db } = server.app
    const chat = db.conversations.get(LONG_CHAT)
    if (chat) server.write(() => db.conversations.put({ ...chat, members: [...chat.members, employees.steward.id] }))
    const answer = await countLongTasks(page, () =>
      server.stream(LONG_CHAT, employees.steward.id, text, { pieces: 600 }),
    )
    return [messages, answer]
  },
}

export const heap: Figure = {
  lines: [
    { what: 'script heap with 10,000 messages', unit: 'MB', bar: { atMost: 20 } },
    { what: 'its growth over 50 changes of conversation', unit: 'MB', bar: { atMost: 1 } },
  ],
  async measure(product) {
    const page = await openWholeHistory(product)
    const devtools = await page.context().newCDPSession(page)
    const round = [conversations.launch, conversations.care, conversations.orders, conversations.weekly, LONG_CHAT]

    async function sizeAfter(changes: number) {
      for (let change = 0; change < changes; change++) {
        await page.locator(`[data-stop="${round[change % round.length]}"]`).click()
        await atRest(messagesOn(page))
      }
      await devtools.send('HeapProfiler.collectGarbage')
      return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
    }

    // The first rounds load the other conversations and compile their code.
    const before = await sizeAfter(25)
    const after = await sizeAfter(50)
    return [Math.max(before, after), after - before]
  },
}
