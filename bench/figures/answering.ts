// How long the page takes to answer a press.
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { composerOn } from '../../e2e/chat'
import { conversations, people } from '../../server/testing'
import { type Figure, LONG_CHAT, openShortChat, openWholeHistory } from '../stage'
import { percentile, timeFromInput } from '../stopwatch'

const SAMPLES = 100
const MEDIAN = { name: 'median', share: 0.5 }
const MOST = { name: '95 of 100', share: 0.95 }

type Bar = typeof MOST & { atMost: number }

/** Presses come at a person's pace, and at any moment of a frame. */
async function timesOf(pauseMs: number, press: (round: number) => Promise<number>): Promise<number[]> {
  const times = []
  for (let round = 0; round < SAMPLES; round++) {
    await sleep(pauseMs + Math.random() * 17)
    times.push(await press(round))
  }
  return times
}

function inBothChats(what: string, bars: Bar[], measure: (page: Page) => Promise<number[]>): Figure {
  return {
    lines: ['no', '10,000'].flatMap((count) =>
      bars.map(({ name, atMost }) => ({ what: `${what}, ${count} messages (${name})`, unit: 'ms', bar: { atMost } })),
    ),
    async measure(product) {
      const values = []
      for (const open of [openShortChat, openWholeHistory]) {
        const page = await open(product)
        await composerOn(page).focus()
        const times = await measure(page)
        values.push(...bars.map(({ share }) => percentile(times, share)))
        await page.close()
      }
      return values
    },
  }
}

export const key = inBothChats('key to painted letter', [{ ...MOST, atMost: 20 }], (page) => {
  const text = 'thequickbrownfox'.repeat(SAMPLES)
  return timesOf(60, (round) =>
    timeFromInput(page, 'keydown', { selector: '.rich-input', text: text.slice(0, round + 1) }, () =>
      page.keyboard.press(text.charAt(round)),
    ),
  )
})

const SEND_BARS = [
  { ...MEDIAN, atMost: 18 },
  { ...MOST, atMost: 30 },
]

export const send = inBothChats('Enter to own message', SEND_BARS, (page) =>
  timesOf(150, async (round) => {
    const text = `Sent as number ${round}.`
    await page.keyboard.insertText(text)
    await sleep(100 + Math.random() * 17)
    return timeFromInput(page, 'keydown', { selector: 'article', text }, () => page.keyboard.press('Enter'))
  }),
)

/** The round holds the long history, and each of the others is loaded on its first opening. */
export const opening: Figure = {
  lines: [{ what: 'opening another conversation (95 of 100)', unit: 'ms', bar: { atMost: 70 } }],
  async measure(product) {
    const { launch, care, orders, weekly } = conversations
    const round = [launch, care, orders, weekly, LONG_CHAT]
    const page = await openWholeHistory(product)
    for (const id of round) product.server.say(id, people.owner.id, `The newest of ${id}`)
    const times = await timesOf(300, (turn) => {
      const id = round[turn % round.length]
      // Before its first opening a conversation holds the announced message alone: a neighbour shows that the rest is there.
      const sight = { selector: '[role="log"] :not(:first-child) > article', text: `The newest of ${id}` }
      return timeFromInput(page, 'click', sight, () => page.locator(`[data-stop="${id}"]`).click())
    })
    return [percentile(times, MOST.share)]
  },
}
