import { people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const ROUNDS = 6

const PAGES = {
  企业: '.kv-directory tbody tr',
  用户账号: 'tbody [aria-expanded]',
  运行观测: '.kv-llm-stats',
  平台操作日志: '.kv-audit-change',
  概览: '[data-severity]',
}

export const consolePages: Figure = {
  lines: [
    { what: 'a page of the operators’ console, first opening (the slowest)', unit: 'ms', bar: { atMost: 250 } },
    { what: 'later openings (95 of 100)', unit: 'ms', bar: { atMost: 100 } },
  ],
  layers: ['harbor', 'history', 'crowd'],
  async measure({ open }) {
    const page = await open({ as: people.operator, path: '/admin', prepare: addStopwatch })
    await page.waitForSelector(PAGES.概览)
    const [first, later]: [number[], number[]] = [[], []]
    for (let round = 0; round < ROUNDS; round++) {
      for (const [name, selector] of Object.entries(PAGES)) {
        const link = page.getByRole('complementary').getByRole('link', { name }).first()
        const times = round ? later : first
        times.push(await timeFromInput(page, 'click', { selector }, () => link.click()))
      }
    }
    return [Math.max(...first), percentile(later, 0.95)]
  },
}
