import { type RefObject, useEffect } from 'react'

/** The on-screen keyboard may still be opening at the first of them. */
const CHECKS_AFTER_MS = [400, 800]
const FIELDS = 'input, textarea, select, [contenteditable="true"]'

function scrollableAncestor(element: Element, boundary: Element | null): HTMLElement | null {
  for (let parent = element.parentElement; parent && parent !== boundary; parent = parent.parentElement) {
    const { overflowY } = getComputedStyle(parent)
    if ((overflowY === 'auto' || overflowY === 'scroll') && parent.scrollHeight > parent.clientHeight) return parent
  }
  return null
}

function reveal(panel: HTMLElement): void {
  const field = document.activeElement
  if (!document.body.classList.contains('keyboard-open') || !field || !panel.contains(field)) return
  const scroller = field.matches(FIELDS) && !field.closest('.kb-aware') && scrollableAncestor(field, panel)
  if (!scroller) return
  const [inner, outer] = [field.getBoundingClientRect(), scroller.getBoundingClientRect()]
  if (inner.top < outer.top || inner.bottom > outer.bottom)
    field.scrollIntoView({ block: 'center', behavior: 'smooth' })
}

/** The keyboard shortens the panel, which may push the focused field out of its scrolling column. */
export function useKeyboardAwareScroll(ref: RefObject<HTMLElement | null>, enabled: boolean): void {
  useEffect(() => {
    const panel = ref.current
    if (!panel || !enabled) return
    const timers: number[] = []
    const check = () => timers.push(...CHECKS_AFTER_MS.map((delay) => window.setTimeout(reveal, delay, panel)))
    panel.addEventListener('focusin', check)
    return () => {
      panel.removeEventListener('focusin', check)
      timers.forEach(clearTimeout)
    }
  }, [ref, enabled])
}
