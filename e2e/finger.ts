import type { Locator, Page } from 'playwright-core'

/** One finger on the screen, as the browser's own input: it scrolls, taps and makes clicks as a real one would. */
export async function fingerOn(page: Page) {
  const device = await page.context().newCDPSession(page)
  let at = { x: 0, y: 0 }
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd') =>
    device.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [at] })

  /** Lands in the middle of the target, once that is in sight and stands still. */
  async function down(target: Locator) {
    await target.scrollIntoViewIfNeeded()
    const box = await target.boundingBox()
    if (!box) throw new Error(`Nothing to touch: ${target}`)
    at = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    await touch('touchStart')
  }

  async function move(dx: number, dy: number, steps = 4) {
    for (let step = 0; step < steps; step++) {
      at = { x: at.x + dx / steps, y: at.y + dy / steps }
      await touch('touchMove')
    }
  }

  const up = () => touch('touchEnd')

  return {
    down,
    move,
    up,
    /**
     * Waits until the target takes touches, which a list's rows don't just after a scroll. Playwright's own tap
     * would scroll the list hither and thither meanwhile.
     */
    async tap(target: Locator) {
      await target.evaluate(async (element) => {
        for (let still = 0; still < 3; still = getComputedStyle(element).pointerEvents === 'none' ? 0 : still + 1) {
          await new Promise(requestAnimationFrame)
        }
      })
      await target.tap()
    },
    async drag(target: Locator, dx: number, dy: number) {
      await down(target)
      await move(dx, dy)
      await up()
    },
    /** Rests on the target until the menu is there. */
    async press(target: Locator) {
      await down(target)
      await page.getByRole('menu').waitFor()
      await up()
    },
  }
}
