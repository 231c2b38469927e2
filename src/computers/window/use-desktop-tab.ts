import { useEffect, useState } from 'react'
import { IS_COARSE_POINTER, useIsPortrait, useKeyboardViewport } from '@/core/device/screen'
import { findAppByHint, targetOf } from '../desktop/app-view-rules'
import type { DesktopSessionHandle } from '../desktop/use-desktop-session'

/** Brings the application that an opener or the terminal has named onto the screen, once. Returns the setter. */
export function useAppHint(session: DesktopSessionHandle, initialHint: string | undefined) {
  const [hint, setHint] = useState(initialHint)
  useEffect(() => setHint(initialHint), [initialHint])
  const { mode, appsEnabled, appCapabilities, access, someoneElse, remoteApps, selectTarget } = session
  const isReady = mode && appsEnabled && appCapabilities.singleApp && access !== 'view' && !someoneElse
  useEffect(() => {
    if (!hint?.trim() || !isReady || remoteApps.length === 0) return
    setHint(undefined)
    const app = findAppByHint(remoteApps, hint)
    if (app) void selectTarget(targetOf(app))
  }, [hint, isReady, remoteApps, selectTarget])
  return setHint
}

/** A phone on its side gives its whole screen to the desktop. */
export function useImmersive(isOnDesktopTab: boolean) {
  const portrait = useIsPortrait()
  const keyboardOpen = useKeyboardViewport().keyboard
  const [immersive, setImmersive] = useState(IS_COARSE_POINTER && !portrait)
  const [wasPortrait, setWasPortrait] = useState(portrait)
  if (portrait !== wasPortrait) {
    setWasPortrait(portrait)
    if (portrait || !keyboardOpen) setImmersive(IS_COARSE_POINTER && !portrait)
  } else if (immersive && (!isOnDesktopTab || (portrait && keyboardOpen))) setImmersive(false)
  return [immersive && isOnDesktopTab, setImmersive] as const
}
