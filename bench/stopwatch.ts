import type { Page } from 'playwright-core'

/** Something on the screen: an element that is visible, inside the window, and holds this text. */
export interface Sight {
  selector: string
  text?: string
}

declare global {
  /** When the first frame that showed the sight reached the screen, in the page's time. */
  var whenShown: (sight: Sight) => Promise<number>
}

/**
 * Runs in the page. Scripts end long before their pixels are there, so each frame gets a dot of its own, and the
 * browser is asked when the dot of the right frame was presented.
 */
function installStopwatch() {
  const presented = new Map<string, (time: number) => void>()
  new PerformanceObserver((list) => {
    for (const entry of list.getEntries() as (PerformanceEntry & { identifier: string })[]) {
      presented.get(entry.identifier)?.(entry.startTime)
      presented.delete(entry.identifier)
    }
  }).observe({ type: 'element' })

  const isShown = ({ selector, text = '' }: Sight) =>
    [...document.querySelectorAll(selector)].some((element) => {
      if (!element.textContent.includes(text) || !element.checkVisibility({ visibilityProperty: true })) return false
      const { top, bottom } = element.getBoundingClientRect()
      const frame = (element.closest('[role="log"]') ?? document.body).getBoundingClientRect()
      return bottom > frame.top && top < frame.bottom
    })

  const channel = new MessageChannel()
  const afterPaint = () =>
    new Promise((resolve) => {
      channel.port1.onmessage = resolve
      channel.port2.postMessage(null)
    })

  let frames = 0
  globalThis.whenShown = async (sight) => {
    for (;;) {
      await new Promise(requestAnimationFrame)
      const name = `frame-${frames++}`
      const dot = Object.assign(document.createElement('div'), { textContent: '.' })
      dot.style.cssText = 'position: fixed; right: 0; bottom: 0; z-index: 999; contain: content'
      dot.setAttribute('elementtiming', name)
      document.documentElement.append(dot)
      const time = new Promise<number>((resolve) => presented.set(name, resolve))
      await afterPaint()
      if (isShown(sight)) return time.finally(() => dot.remove())
      dot.remove()
    }
  }
}

export const addStopwatch = (page: Page) => page.addInitScript(installStopwatch)

/** Milliseconds from the input event that `act` causes until the sight is on the screen. */
export async function timeFromInput(
  page: Page,
  type: 'keydown' | 'click' | 'drop',
  sight: Sight,
  act: () => Promise<unknown>,
) {
  const watch = await page.evaluateHandle(
    ([type, sight]) => ({
      taken: new Promise<number>((resolve) => {
        const start = async ({ timeStamp }: Event) => resolve((await whenShown(sight)) - timeStamp)
        addEventListener(type, start, { capture: true, once: true })
      }),
    }),
    [type, sight] as const,
  )
  await act()
  return watch.evaluate(({ taken }) => taken).finally(() => watch.dispose())
}

/** The value that this share of the samples keep to. */
export const percentile = (samples: number[], share: number) =>
  samples.toSorted((a, b) => a - b)[Math.ceil(samples.length * share) - 1] ?? Number.NaN
