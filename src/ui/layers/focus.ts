import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react'

type Place = HTMLElement | null | undefined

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

const takesFocus = (place: Place) => place?.isConnected && !place.matches(':disabled')

export function focusedElement(): HTMLElement | null {
  const focused = document.activeElement
  return focused instanceof HTMLElement && focused !== document.body ? focused : null
}

/**
 * Gives a focus that was lost to the first of these places that can still take it. It is also a ref, for a screen with
 * `tabIndex={-1}` that takes another's place.
 */
export function takeLostFocus(...places: Place[]): void {
  const focused = document.activeElement
  // What has just become inert loses it only with the next frame.
  if (focused === document.body || focused?.closest('[inert]')) places.find(takesFocus)?.focus({ preventScroll: true })
}

/**
 * The same after the next frame, which needn't be laid out twice for it, and in which a field may take the focus itself.
 * A place that is only drawn by then is given as a function.
 */
export function takeLostFocusLater(place: Place | (() => Place)): void {
  if (place) requestAnimationFrame(() => setTimeout(() => takeLostFocus(place instanceof Function ? place() : place)))
}

/** A ref for a region with `tabIndex={-1}`: it takes the focus when the control in it that had it goes or is disabled. */
export function keepFocusWithin(region: HTMLElement): () => void {
  let last: Place
  const note = () => {
    last = focusedElement()
  }
  const changes = new MutationObserver(() => {
    if (!last || takesFocus(last)) return
    if ((focusedElement() ?? last) === last) region.focus({ preventScroll: true })
    last = null
  })
  region.addEventListener('focusin', note)
  changes.observe(region, { subtree: true, childList: true, attributeFilter: ['disabled'] })
  return () => {
    region.removeEventListener('focusin', note)
    changes.disconnect()
  }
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

const earlierPlaces = new WeakMap<Element, Place[]>()

/** Where the focus is, and where it was before the layer that holds it: a menu is gone when its dialog closes. */
function placesOfFocus(): Place[] {
  const focused = focusedElement()
  const layer = focused?.closest('.kv-layer')
  // A row may be gone as well, when its dialog removed it: then the list that held it.
  const holder = focused?.parentElement?.closest<HTMLElement>('[tabindex="-1"]')
  return [focused, holder, ...((layer && earlierPlaces.get(layer)) ?? [])]
}

/** When the component goes and takes the focus with it, the focus returns to where it was when the component came. */
export function useReturnFocus(enabled = true, layer?: Element): void {
  const [places] = useState(placesOfFocus)
  useEffect(() => {
    if (!enabled) return
    if (layer) earlierPlaces.set(layer, places)
    return () => takeLostFocus(...places)
  }, [enabled, layer, places])
}
