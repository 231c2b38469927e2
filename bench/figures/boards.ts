import type { Page } from 'playwright-core'
import type { Product } from '../../e2e/harness'
import { found } from '../../server/http/refusal'
import { people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const CARDS = 2000
const OPENINGS = 5
const DROPS = 20

/** The last column stays empty, so that a card dropped there is in sight. */
function addLargeBoard({ server }: Product): void {
  const { boards, cards } = server.app.db
  const model = found(cards.get('card-kyusu-price'), 'Card')
  server.write(() => {
    const { id: boardId, columns } = boards.put({
      ...found(boards.get(model.boardId), 'Board'),
      id: 'board-large',
      title: 'Large',
    })
    for (let position = 0; position < CARDS; position++) {
      const place = { boardId, columnId: columns[position % 2]?.id ?? '', position }
      cards.put({ ...model, ...place, id: `card-large-${position}`, title: `No. ${position}.`, workItemId: null })
    }
  })
}

async function timeDrops(page: Page): Promise<number[]> {
  const times: number[] = []
  for (let drop = 0; drop < DROPS; drop++) {
    const text = `No. ${drop * 2}.`
    // Only some eight cards of a column are in sight, so each goes back before the next.
    const dragTo = (kind: string) =>
      page.locator('article', { hasText: text }).dragTo(page.locator(`[data-kind="${kind}"]`))
    times.push(
      await timeFromInput(page, 'drop', { selector: '[data-kind="done"] article', text }, () => dragTo('done')),
    )
    await dragTo('doing')
  }
  return times
}

export const board: Figure = {
  lines: [
    { what: 'opening a board of 2,000 cards (median)', unit: 'ms', bar: { atMost: 300 } },
    { what: 'drop to painted card (95 of 100)', unit: 'ms', bar: { atMost: 50 } },
  ],
  async measure(product) {
    addLargeBoard(product)
    const openings: number[] = []
    for (;;) {
      const page = await product.open({ as: people.owner, path: '/?board', prepare: addStopwatch })
      const entry = page.getByRole('button', { name: /^Large/ })
      const work = page.getByRole('navigation').getByRole('button', { name: 'Work', exact: true })
      await entry.or(work).waitFor()
      if (await work.isVisible()) await work.click()
      openings.push(await timeFromInput(page, 'click', { selector: 'article', text: 'No. 0.' }, () => entry.click()))
      if (openings.length === OPENINGS) return [percentile(openings, 0.5), percentile(await timeDrops(page), 0.95)]
      await page.close()
    }
  },
}
