import { type ReactNode, type RefObject, useEffect } from 'react'
import { isImeComposing } from '../keyboard'
import { showWayOut, useEscapeToClose } from '../layers/escape-stack'
import { tabStopsIn, useReturnFocus } from '../layers/focus'
import { Layer } from '../layers/layer'

/** A modal layer that leaves Escape to the `useFocusTrap` of what it holds. */
export function ConsoleLayer({ children }: { children: ReactNode }) {
  return typeof document === 'undefined' ? null : <Layer modal>{children}</Layer>
}

const FIELDS = 'input:not([type="checkbox"], [type="radio"], [type="file"]), select, textarea, [role="combobox"]'

/** Takes the focus into the container, keeps Tab going round in it, and gives the focus back at the end. */
export function useFocusTrap(onEscape: () => void, container: RefObject<HTMLElement | null>): void {
  useEscapeToClose(() => showWayOut(container.current) || onEscape())
  useReturnFocus()

  useEffect(() => {
    const panel = container.current
    if (!panel) return
    const firstField = tabStopsIn(panel).find((stop) => stop.matches(FIELDS))
    const start = panel.querySelector<HTMLElement>('[data-autofocus]') ?? firstField ?? panel
    start.focus({ preventScroll: true })

    // On the document, since a control that is disabled or removed leaves the focus outside the panel.
    let last: Element = start
    const remember = (event: Event) => (last = event.target as Element)
    const handleKey = (event: KeyboardEvent) => keepTabInside(panel, last, event)
    panel.addEventListener('focusin', remember)
    document.addEventListener('keydown', handleKey)
    return () => {
      panel.removeEventListener('focusin', remember)
      document.removeEventListener('keydown', handleKey)
    }
  }, [container])
}

/** Tab goes on from `last`, the control that had the focus last, also when that is disabled by now. */
function keepTabInside(panel: HTMLElement, last: Element, event: KeyboardEvent) {
  if (event.key !== 'Tab' || event.defaultPrevented || isImeComposing(event)) return
  const focused = document.activeElement
  const isCovered = panel.closest('[inert]') || focused?.closest('.kv-layer')?.contains(panel) === false
  if (isCovered) return

  const stops = tabStopsIn(panel)
  if (event.shiftKey) stops.reverse()
  if (stops.slice(0, -1).some((stop) => stop === focused)) return
  event.preventDefault()
  const onward = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  const next =
    stops.find((stop) => last.isConnected && last.compareDocumentPosition(stop) & onward) ?? stops[0] ?? panel
  next.focus()
}
