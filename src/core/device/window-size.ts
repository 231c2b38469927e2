import { useSyncExternalStore } from 'react'
import { isMobileLayout } from './surface'
import { hasUnsaved, onceSafe } from './unsaved'

const WIDTH_WITHOUT_WINDOW = 1920

function onResize(listener: () => void): () => void {
  window.addEventListener('resize', listener)
  window.addEventListener('orientationchange', listener)
  return () => {
    window.removeEventListener('resize', listener)
    window.removeEventListener('orientationchange', listener)
  }
}

/** Redraws only when the picked value changes, so pick the answer (`width >= 1600`) rather than the size. */
export function useWindowSize<Picked extends boolean | number | string>(
  pick: (width: number, height: number) => Picked,
): Picked {
  return useSyncExternalStore(
    onResize,
    () => pick(window.innerWidth, window.innerHeight),
    () => pick(WIDTH_WITHOUT_WINDOW, 0),
  )
}

export const useWindowWidth = () => useWindowSize((width) => width)

let mobile: boolean | undefined

/** The layout in use. A window that changes its size gets the other one when that takes no unsaved form away. */
export function isMobileNow(): boolean {
  const wanted = isMobileLayout(globalThis.innerWidth, globalThis.innerHeight)
  if (mobile === undefined || (wanted !== mobile && !hasUnsaved())) mobile = wanted
  return mobile
}

function onLayoutChange(listener: () => void): () => void {
  let stopWaiting = () => {}
  const stopResize = onResize(() => {
    stopWaiting()
    stopWaiting = onceSafe(hasUnsaved, listener)
  })
  return () => {
    stopWaiting()
    stopResize()
  }
}

export const useIsMobileLayout = () => useSyncExternalStore(onLayoutChange, isMobileNow, () => false)
