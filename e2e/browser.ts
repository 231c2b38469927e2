import AxeBuilder from '@axe-core/playwright'
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { findBrowser } from '../scripts/browser.mjs'

// Every new window would draw its unseen address bar as web pages, at three times the cost of ours. The switch
// replaces Playwright's own list, so what matters of that stands here too.
const UNWANTED_FEATURES = [
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,InitialWebUI,WebUIReloadButton,PreloadTopChromeWebUI',
  'AimEnabled,LensOverlay,MediaRouter,NetworkTimeServiceQuerying,OptimizationHints,PreconnectToSearch',
  'AvoidUnnecessaryBeforeUnloadCheckSync,DestroyProfileOnBrowserClose,HttpsUpgrades,PaintHolding',
]

export const launchBrowser = (...switches: string[]): Promise<Browser> =>
  chromium.launch({
    executablePath: findBrowser(),
    args: [
      '--disable-gpu',
      '--disable-quic',
      '--allow-loopback-in-peer-connection',
      `--disable-features=${UNWANTED_FEATURES}`,
      ...switches,
    ],
  })

export const DESKTOP: BrowserContextOptions = { viewport: { width: 1440, height: 900 } }
export const PHONE: BrowserContextOptions = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
/** For direct channels: on a machine with only the loopback, Chromium gathers no candidate without a permission. */
export const DIRECT: BrowserContextOptions = { permissions: ['microphone'] }

const WCAG_TAGS = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']

interface Audit {
  /** A selector. For a menu or a panel over a screen that another check has already visited. */
  within?: string
  /** For a screen that was visited in the other theme: only its colours are new. */
  contrastOnly?: boolean
}

/** What WCAG 2.2 AA finds on the page as it stands, a line each; none is the goal. Visit each screen once. */
export async function accessibilityFaults(page: Page, { within, contrastOnly }: Audit = {}): Promise<string[]> {
  // A piece that is still fading in has not reached its contrast. What follows a scroll bar never ends.
  await page.evaluate(() => {
    const ending = document
      .getAnimations()
      .filter((each) => each.timeline === document.timeline && each.effect?.getComputedTiming().endTime !== Infinity)
    return Promise.allSettled(ending.map((each) => each.finished))
  })
  const axe = new AxeBuilder({ page })
    .options({
      runOnly: contrastOnly ? { type: 'rule', values: ['color-contrast'] } : { type: 'tag', values: WCAG_TAGS },
      // The page fills a phone like an app, at a fixed scale.
      rules: { 'meta-viewport': { enabled: false } },
      resultTypes: ['violations'],
    })
    // Otherwise every check opens a second window, only to merge the results of frames.
    .setLegacyMode()
  const { violations } = await (within ? axe.include(within) : axe).analyze()
  return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 160)}`))
}
