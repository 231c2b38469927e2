// The phone's on-screen keyboard. The page sees it as the body's class "keyboard-open" and the root's "--kb-height".
import { nativePlatformName } from './bridge'
import type { PhonePlugins } from './phone-plugins'

interface Size {
  width: number
  height: number
}

const OPEN_CLASS = 'keyboard-open'
const FIELDS = 'input, textarea, select, [contenteditable="true"]'
/** A viewport this much lower than its baseline was resized for the keyboard. */
const RESIZED_PX = 80
/** A width that changes by more than this was turned. */
const TURNED_PX = 40
const FOCUS_SETTLE_MS = 300

const isCoveredByKeyboard = (
  field: { top: number; bottom: number },
  viewportHeight: number,
  keyboardHeight = 0,
  margin = 12,
) => field.bottom > viewportHeight - keyboardHeight - margin || field.top < margin

/** Of a long document, the block that holds the caret. */
function writtenPartOf(field: Element): Element {
  const node = field.matches('[contenteditable]') ? getSelection()?.anchorNode : null
  const block = node instanceof Element ? node : node?.parentElement
  return block && field.contains(block) ? block : field
}

/** Android may resize the web view itself, and whether it does shows only once the keyboard has settled. */
function effectiveKeyboardHeight(
  platform: string | null,
  reported: number,
  viewportHeight: number,
  baselineHeight: number,
  settled: boolean,
): number {
  const height = Math.max(0, Math.round(reported))
  if (platform !== 'android') return height
  return settled && baselineHeight - viewportHeight < RESIZED_PX ? height : 0
}

/** The viewport's size without a keyboard: one that the keyboard squeezed never lowers it. */
export function nextViewportBaseline(previous: Size, current: Size, keyboardOpen: boolean, screen: Size): Size {
  if (Math.abs(current.width - previous.width) <= TURNED_PX) {
    return { width: previous.width, height: Math.max(previous.height, current.height) }
  }
  if (!keyboardOpen) return current
  const side = current.width > current.height ? Math.min : Math.max
  return { width: current.width, height: Math.max(current.height, side(screen.width, screen.height)) }
}

/** For the life of the page. */
export async function trackKeyboard(keyboard: PhonePlugins['Keyboard']): Promise<void> {
  const viewport = () => ({ width: window.innerWidth, height: window.innerHeight })
  const isOpen = () => document.body.classList.contains(OPEN_CLASS)
  let baseline = viewport()
  let reported = 0
  let applied = 0
  let settled = false

  function measure() {
    baseline = nextViewportBaseline(baseline, viewport(), isOpen(), window.screen)
  }

  function keepClear(height: number) {
    applied = height
    document.documentElement.style.setProperty('--kb-height', `${height}px`)
  }

  function apply() {
    measure()
    keepClear(effectiveKeyboardHeight(nativePlatformName(), reported, window.innerHeight, baseline.height, settled))
  }

  function hide() {
    reported = 0
    settled = false
    keepClear(0)
    document.body.classList.remove(OPEN_CLASS)
  }

  function keepFocusedFieldVisible() {
    const field = document.activeElement
    if (!isOpen() || !field?.matches(FIELDS) || field.closest('.kb-aware')) return
    const part = writtenPartOf(field)
    if (isCoveredByKeyboard(part.getBoundingClientRect(), window.innerHeight, applied)) {
      part.scrollIntoView({ block: 'center', behavior: 'smooth' })
    }
  }

  window.addEventListener('resize', () => (isOpen() ? apply() : measure()))
  document.addEventListener('focusin', () => isOpen() && setTimeout(keepFocusedFieldVisible, FOCUS_SETTLE_MS))
  await Promise.all([
    keyboard.addListener('keyboardWillShow', ({ keyboardHeight }) => {
      reported = keyboardHeight
      settled = false
      document.body.classList.add(OPEN_CLASS)
      apply()
    }),
    keyboard.addListener('keyboardDidShow', ({ keyboardHeight }) => {
      reported = keyboardHeight || reported
      settled = true
      apply()
      keepFocusedFieldVisible()
    }),
    keyboard.addListener('keyboardWillHide', hide),
    keyboard.addListener('keyboardDidHide', () => {
      hide()
      measure()
    }),
  ])
}
