import { useEffect } from 'react'
import { unreadTotal } from '@/core/chat/conversation'
import { startMessagesSync } from '@/core/chat/delivery'
import { useIsAttentive } from '@/core/device/attention'
import { desktopBridge } from '@/core/device/bridge'
import { IS_DESKTOP_SHELL, IS_MOBILE_APP, surfaceCapabilities } from '@/core/device/surface'
import { whenIdle } from '@/core/device/when-idle'
import { useIsMobileLayout } from '@/core/device/window-size'
import { lazyPiece, toastLoadFailure } from '@/core/lazy-piece'
import { useApp } from '@/core/stores/app'
import { startComputersSync } from '@/core/stores/computers'
import { useConversations } from '@/core/stores/conversations'
import { startConversationsSync, useOpenConversationUpkeep } from '@/core/stores/conversations-sync'
import { useFeatures } from '@/core/stores/features'
import { startParticipantsSync } from '@/core/stores/participants'
import { usePrefs } from '@/core/stores/prefs'
import { startWhispersSync, useWhispers } from '@/core/stores/whispers'
import { useConnection } from '@/core/transport/socket'
import { ToastStack } from '../toasts/toast-stack'
import { ClientPolicyGate } from './client-policy-gate'
import { ComputerModeGate } from './computer-mode-gate'
import { ShellChooser } from './shell-chooser'

const Updater = lazyPiece(async () => (await import('../updater/updater')).Updater, { onFailure: toastLoadFailure })

/** Everything that one person sees of one company. */
export function SignedInApp() {
  const mobile = useIsMobileLayout()
  const { appAutoUpdate } = surfaceCapabilities(IS_DESKTOP_SHELL, IS_MOBILE_APP, mobile)
  return (
    <>
      <Upkeep />
      <ClientPolicyGate mobile={mobile}>
        <ComputerModeGate>
          <ShellChooser mobile={mobile} />
        </ComputerModeGate>
      </ClientPolicyGate>
      <ToastStack />
      {appAutoUpdate && <Updater />}
    </>
  )
}

/** What the first screens do without. */
function startSlowerSyncs(): void {
  startWhispersSync()
  startComputersSync()
  void usePrefs.getState().load()
}

/** Apart from the screens, so that what it follows redraws none of them. */
function Upkeep(): null {
  useEffect(() => {
    startMessagesSync()
    startParticipantsSync()
    startConversationsSync()
    return whenIdle(startSlowerSyncs, { timeout: 1000 })
  }, [])

  useOpenConversationUpkeep()

  // Features are switched elsewhere, and no event tells of it.
  const attentive = useIsAttentive()
  const lost = useConnection((connection) => connection.lost)
  useEffect(() => {
    if (attentive && !lost) void useFeatures.getState().refresh()
  }, [attentive, lost])

  const showsWhispers = useApp(({ view }) => view === 'whispers')
  useEffect(() => {
    if (showsWhispers) void useWhispers.getState().loadList()
  }, [showsWhispers])

  const hasUnread = useConversations(({ list }) => unreadTotal(list) > 0)
  useEffect(() => {
    desktopBridge()?.dock?.setUnreadDot?.(hasUnread)
    return () => {
      if (hasUnread) desktopBridge()?.dock?.setUnreadDot?.(false)
    }
  }, [hasUnread])

  return null
}
