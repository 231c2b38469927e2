import { type RefObject, useLayoutEffect } from 'react'
import type { Place } from '@/core/navigation/place'

/** A page scrolls as a whole, or is one long table. */
export const PAGE_SCROLLER = '.kv-view.kv-scroll, .kv-directory .kv-table-frame'

/** A virtual list still moves while it measures its first rows. */
const SETTLING_MS = 500

const TAKEN_OVER_BY = ['wheel', 'touchmove', 'pointerdown', 'keydown'] as const

/**
 * Brings the scroller in this area back to where it stood when the same place is shown again. Its content may load
 * late, so it is tried at each change until there is enough of it, or the person takes over.
 */
export function useKeptScroll(area: RefObject<HTMLElement | null>, scroller: string, place: Place | undefined): void {
  useLayoutEffect(() => {
    const element = area.current
    if (!element || !place) return
    let wanted = place.get(scroller) as number | undefined
    let settling: ReturnType<typeof setTimeout> | undefined

    function stop() {
      clearTimeout(settling)
      wanted = undefined
      changes.disconnect()
    }
    function restore() {
      const box = element?.querySelector(scroller)
      if (!box || !wanted) return
      box.scrollTop = wanted
      if (box.scrollTop >= wanted - 1) settling ??= setTimeout(stop, SETTLING_MS)
    }
    function note({ target }: Event) {
      if (wanted) restore()
      else if (target instanceof Element && target.matches(scroller)) place?.set(scroller, target.scrollTop)
    }
    const changes = new MutationObserver(restore)
    if (wanted) changes.observe(element, { subtree: true, childList: true })
    restore()
    element.addEventListener('scroll', note, { capture: true, passive: true })
    for (const type of TAKEN_OVER_BY) element.addEventListener(type, stop, { capture: true, passive: true })
    return () => {
      stop()
      element.removeEventListener('scroll', note, { capture: true })
      for (const type of TAKEN_OVER_BY) element.removeEventListener(type, stop, { capture: true })
    }
  }, [area, scroller, place])
}
