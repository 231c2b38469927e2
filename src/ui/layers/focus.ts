import { type KeyboardEvent, type RefObject, useEffect, useRef } from 'react'

const TAB_STOPS =
  ':is(a[href], button, input, select, textarea, summary, [tabindex]):not(:disabled, [tabindex="-1"], [type="hidden"])'

/** What a closed `<details>` holds still has a box, so only the newer `checkVisibility` can tell. */
const isRendered = (element: Element) => element.checkVisibility?.() ?? element.getClientRects().length > 0

export const tabStopsIn = (element: Element) => [...element.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(isRendered)

/** Brings the focus into a panel: to what is marked `data-autofocus`, else to the panel, unless its content took it. */
export function useInitialFocus(panel: RefObject<HTMLElement | null>, ready = true): void {
  useEffect(() => {
    const element = panel.current
    if (!ready || !element || element.contains(document.activeElement)) return
    const target = element.querySelector<HTMLElement>('[data-autofocus]') ?? element
    target.focus({ preventScroll: true })
  }, [panel, ready])
}

/** A popover stands at the end of the document, where Tab would leave the page; so it goes round instead. */
export function wrapTab(event: KeyboardEvent<HTMLElement>): void {
  const panel = event.currentTarget
  if (event.key !== 'Tab' || !panel.contains(document.activeElement)) return
  const stops = tabStopsIn(panel)
  if (event.shiftKey) stops.reverse()
  if (event.target !== panel && event.target !== stops.at(-1)) return
  event.preventDefault()
  stops[0]?.focus()
}

/** For a screen that takes another's place, which leaves the focus nowhere. Give the element `tabIndex={-1}`. */
export function takeLostFocus(element: HTMLElement | null): void {
  if (document.activeElement === document.body) element?.focus({ preventScroll: true })
}

/** The same after the next frame, which needn't be laid out twice for it, and in which a field may take the focus itself. */
export function takeLostFocusLater(element: HTMLElement | null): void {
  if (element) requestAnimationFrame(() => setTimeout(takeLostFocus, 0, element))
}

/** A ref for the button that opens something in place. When that closes with the focus in it, the button gets it back. */
export function useFocusAfter(open: boolean) {
  const button = useRef<HTMLButtonElement>(null)
  const wasOpen = useRef(open)
  useEffect(() => {
    if (wasOpen.current && !open) takeLostFocus(button.current)
    wasOpen.current = open
  }, [open])
  return button
}
