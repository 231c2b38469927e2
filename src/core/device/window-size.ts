import { useSyncExternalStore } from 'react'
import { isMobileLayout } from './surface'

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
export const useIsMobileLayout = () => useWindowSize(isMobileLayout)
