// The chat page, as journeys and the bench find their way round it.
import type { Locator, Page } from 'playwright-core'

export const messagesOn = (page: Page) => page.getByRole('log').first()
export const composerOn = (page: Page) => page.locator('.rich-input').first()

/** From any page of the desktop shell, in either language. */
export async function openChat(page: Page, conversationId: string): Promise<Locator> {
  await page
    .getByRole('navigation')
    .getByRole('button', { name: /^(Chats|对话)/ })
    .click()
  await page.locator(`[data-stop="${conversationId}"]`).click()
  await composerOn(page).waitFor()
  return messagesOn(page)
}

export async function write(page: Page, text: string): Promise<void> {
  await composerOn(page).focus()
  await page.keyboard.insertText(text)
  await page.keyboard.press('Enter')
}

export const pixelsBelow = (list: Locator) =>
  list.evaluate((box) => Math.floor(box.scrollHeight - box.clientHeight - box.scrollTop))

/** Resolves when the list has stood still for ten frames, its entrances over. */
export const atRest = (list: Locator) =>
  list.evaluate(async (box) => {
    const isRising = () =>
      box
        .getAnimations({ subtree: true })
        .some((each) => each.playState === 'running' && each.effect?.getComputedTiming().endTime !== Infinity)
    for (let still = 0, top = -1; still < 10; top = box.scrollTop) {
      await new Promise(requestAnimationFrame)
      still = box.scrollTop === top && !isRising() ? still + 1 : 0
    }
  })

/** Looks at the row in the middle of the list after every frame, until asked how far it has strayed. */
export async function watchForJumps(list: Locator): Promise<() => Promise<number>> {
  const watch = await list.evaluateHandle((box) => {
    const { top, height } = box.getBoundingClientRect()
    const row = [...box.querySelectorAll('article')].find(
      (each) => each.getBoundingClientRect().bottom > top + height / 2,
    )
    const place = () => (row?.isConnected ? row.getBoundingClientRect().top : Infinity)
    const start = place()
    const seen = { farthest: 0, over: false }
    const painted = new MessageChannel()
    painted.port1.onmessage = () => {
      seen.farthest = Math.max(seen.farthest, Math.abs(place() - start))
      if (!seen.over) requestAnimationFrame(() => painted.port2.postMessage(null))
    }
    painted.port2.postMessage(null)
    return seen
  })
  return async () => {
    await atRest(list)
    return watch.evaluate((seen) => Math.floor(Object.assign(seen, { over: true }).farthest))
  }
}

/** The text of every message from the first to the last, as a reader who scrolls through the list finds them. */
export const readThrough = (list: Locator) =>
  list.evaluate(async (box) => {
    const texts = new Map<string, string>()
    const frames = async () => {
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    }
    do {
      box.scrollTop = 0
      await frames()
    } while (box.scrollTop > 0 || !box.querySelector('.kv-divider'))
    for (let top = -1; box.scrollTop > top; await frames()) {
      for (const row of box.querySelectorAll('article')) {
        texts.set(row.dataset.row ?? '', row.querySelector('.kv-markdown')?.textContent ?? '')
      }
      top = box.scrollTop
      box.scrollTop += box.clientHeight
    }
    return [...texts.values()]
  })
