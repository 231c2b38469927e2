import type { Page } from 'playwright-core'
import { DIRECT } from '../../e2e/browser'
import { openComputer } from '../../e2e/computer'
import type { Product } from '../../e2e/harness'
import { setRuntime } from '../../server/remote/records'
import { computers, people } from '../../server/testing'
import type { Figure } from '../stage'
import { addStopwatch, percentile, timeFromInput } from '../stopwatch'

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'.repeat(2)
const DRAWN = { selector: 'canvas[data-drawn]' }

/** Runs in the page. The viewer draws out of sight, and copies each finished update onto its canvas. */
function markDrawnCanvas() {
  const { drawImage } = CanvasRenderingContext2D.prototype
  CanvasRenderingContext2D.prototype.drawImage = function (this: CanvasRenderingContext2D, ...parameters: unknown[]) {
    this.canvas.dataset.drawn = ''
    Reflect.apply(drawImage, this, parameters)
  }
}

const prepare = (page: Page) => Promise.all([addStopwatch(page), page.addInitScript(markDrawnCanvas)])

async function measureRoad({ server, open }: Product, direct: boolean) {
  server.write(() => setRuntime(server.app, computers.desk, { direct, relay: true }))
  const page = await open({ as: people.owner, path: '/?desktop', context: DIRECT, prepare })
  if ((await page.title()) !== 'Bare chat') await openComputer(page, 'terminal')
  const press = () => page.getByText('Remote Desktop').click()
  const firstPicture = await timeFromInput(page, 'click', DRAWN, press)
  const canvas = page.locator(DRAWN.selector)
  await canvas.click()
  const samples = []
  for (const letter of ` ${LETTERS}`) {
    await page.evaluate(({ selector }) => document.querySelector(selector)?.removeAttribute('data-drawn'), DRAWN)
    samples.push(await timeFromInput(page, 'keydown', DRAWN, () => page.keyboard.press(letter)))
  }
  await page.close()
  return { firstPicture, key: percentile(samples, 0.5) }
}

export const desktop: Figure = {
  lines: [
    { what: 'key to changed picture, direct, median', unit: 'ms', bar: { atMost: (bare) => bare * 1.5 } },
    { what: 'key to changed picture, relayed, median', unit: 'ms', bar: { atMost: (bare) => bare * 1.5 } },
    { what: 'press to first picture, direct', unit: 'ms', bar: { atMost: 1000 } },
    { what: 'press to first picture, relayed', unit: 'ms', bar: { atMost: 1000 } },
  ],
  async measure(product) {
    const owner = await product.server.signIn(people.owner.email)
    await owner.post(`/kovra/desktops/${computers.desk}/control`, { action: 'take' })
    // A real computer's screen is running before anybody looks.
    await owner.get(`/kovra/desktops/${computers.desk}/apps`)
    const [direct, relayed] = [await measureRoad(product, true), await measureRoad(product, false)]
    return [direct.key, relayed.key, direct.firstPicture, relayed.firstPicture]
  },
}
