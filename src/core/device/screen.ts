// The device's screen, and what an on-screen keyboard leaves of it.
import { useSyncExternalStore } from 'react'

export const IS_COARSE_POINTER = globalThis.matchMedia?.('(pointer: coarse)').matches === true

/** A viewport that is lower than the window by less than this has lost only a toolbar. */
const KEYBOARD_MIN_PX = 120
/** Phones report the old size for a while after they have been turned. */
const ROTATION_SETTLES_MS = [120, 350]

function onScreenChange(listener: () => void): () => void {
  const stop = new AbortController()
  const { signal } = stop
  const turned = () => {
    listener()
    for (const delay of ROTATION_SETTLES_MS) setTimeout(() => signal.aborted || listener(), delay)
  }
  window.addEventListener('resize', listener, { signal })
  window.addEventListener('orientationchange', turned, { signal })
  screen.orientation?.addEventListener('change', turned, { signal })
  matchMedia('(orientation: portrait)').addEventListener('change', listener, { signal })
  window.visualViewport?.addEventListener('resize', listener, { signal })
  window.visualViewport?.addEventListener('scroll', listener, { signal })
  // The phone app says so here when its keyboard opens.
  const marks = new MutationObserver(listener)
  marks.observe(document.documentElement, { attributeFilter: ['style'] })
  marks.observe(document.body, { attributeFilter: ['class'] })
  return () => {
    stop.abort()
    marks.disconnect()
  }
}

export const isPortraitSize = (width: number, height: number) => width > 0 && height >= width

const isPortrait = () =>
  innerWidth > 0 && innerHeight > 0
    ? isPortraitSize(innerWidth, innerHeight)
    : matchMedia('(orientation: portrait)').matches

export const useIsPortrait = () => useSyncExternalStore(onScreenChange, isPortrait)

interface KeyboardViewport {
  top: number
  height: number
  keyboard: boolean
}

function measureViewport(): KeyboardViewport {
  const marked = document.body.classList.contains('keyboard-open')
  const keyboardHeight = Number.parseFloat(document.documentElement.style.getPropertyValue('--kb-height'))
  if (keyboardHeight > KEYBOARD_MIN_PX)
    return { top: 0, height: Math.max(0, innerHeight - keyboardHeight), keyboard: true }
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {}
  return { top: offsetTop, height, keyboard: marked || innerHeight - height > KEYBOARD_MIN_PX }
}

/** The part of the page that an on-screen keyboard leaves visible. */
export const useKeyboardViewport = (): KeyboardViewport => ({
  top: useSyncExternalStore(onScreenChange, () => measureViewport().top),
  height: useSyncExternalStore(onScreenChange, () => measureViewport().height),
  keyboard: useSyncExternalStore(onScreenChange, () => measureViewport().keyboard),
})
