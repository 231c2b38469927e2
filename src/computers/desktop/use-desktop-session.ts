import { useEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { useSession } from '@/core/session/session'
import { useComputers } from '@/core/stores/computers'
import { singleAppBannerFor } from './app-view-rules'
import { DesktopSession } from './desktop-session'
import { TouchGestures } from './input/gestures'

export type DesktopSessionHandle = ReturnType<typeof useDesktopSession>

/** Of methods that need no `this`. */
const pick = <Source, Name extends keyof Source>(source: Source, ...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, source[name]])) as Pick<Source, Name>

function membersOf(session: DesktopSession) {
  const { state, connection, clipboard, pointer, apps } = session
  const gestures = new TouchGestures(state, pointer)
  return {
    ...pick(session, 'view', 'resume', 'retry', 'disconnect', 'setQualityPreset'),
    ...pick(session, 'take', 'takeControlOnly', 'takeOver', 'cancelTakeOver', 'confirmTakeOver', 'release'),
    ...pick(pointer, 'setPointerMode', 'setTrackpadPadMode', 'cycleTrackpadSensitivity', 'toggleDragLock'),
    ...pick(pointer, 'toggleRightClick', 'cursorClick', 'resetTouchViewport', 'toggleZoom'),
    ...pick(apps, 'refreshApps', 'selectTarget', 'toggleFitAppViewport'),
    pasteClipboard: clipboard.pasteClipboard,
    sendSpecialKey: (keysym: number, name: string) => state.controlled?.sendKey(keysym, name),
    keyboard: () => connection.keyboard?.focus(),
    dismissKeyboard: () => (document.activeElement as HTMLElement | null)?.blur(),
    canvas: () => state.client?.canvas,

    // Refs for the RFB client's host, the box round it, and the trackpad's pad.
    screen(host: HTMLElement | null) {
      connection.host = host
    },
    gestureBox: (box: HTMLElement | null) => (box ? gestures.listen(box, 'picture') : undefined),
    trackpadBox: (pad: HTMLElement | null) => (pad ? gestures.listen(pad, 'pad') : undefined),
  }
}

/** One session for each screen. With `keepWatching` the picture stays after control is handed back. */
export function useDesktopSession(computerId: string, options: { agentId?: string; keepWatching?: boolean } = {}) {
  const { agentId, keepWatching } = options
  const userId = useSession(({ user }) => user?.id)
  const session = useMemo(
    () => new DesktopSession({ computerId, agentId }, { userId, keepWatching }),
    [computerId, agentId, userId, keepWatching],
  )
  const members = useMemo(() => membersOf(session), [session])
  useEffect(() => session.start(), [session])
  const state = useStore(session.state.store)
  const singleAppBanner = singleAppBannerFor({ ...state, target: state.viewTarget, apps: state.remoteApps })
  const isOffline = useComputers(({ byId }) => byId[computerId]?.status === 'offline')
  const canControl = state.access !== 'view' && (!state.someoneElse || state.access === 'admin')
  return { ...state, ...members, singleAppBanner, canControl, outOfReach: isOffline && !state.mode }
}

export interface WithSession {
  session: DesktopSessionHandle
}
