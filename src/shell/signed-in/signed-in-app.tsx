import { useEffect } from 'react'
import { unreadTotal } from '@/core/chat/conversation'
import { startMessagesSync } from '@/core/chat/delivery'
import { desktopBridge } from '@/core/device/bridge'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useApp } from '@/core/stores/app'
import { startComputersSync } from '@/core/stores/computers'
import { useConversations } from '@/core/stores/conversations'
import { startConversationsSync, useOpenConversationUpkeep } from '@/core/stores/conversations-sync'
import { startParticipantsSync } from '@/core/stores/participants'
import { usePrefs } from '@/core/stores/prefs'
import { startWhispersSync, useWhispers } from '@/core/stores/whispers'
import { ClientPolicyGate } from './client-policy-gate'
import { ComputerModeGate } from './computer-mode-gate'
import { ShellChooser } from './shell-chooser'

/** Everything that one person sees of one company. */
export function SignedInApp() {
  const mobile = useIsMobileLayout()
  return (
    <>
      <Upkeep />
      <ClientPolicyGate mobile={mobile}>
        <ComputerModeGate>
          <ShellChooser mobile={mobile} />
        </ComputerModeGate>
      </ClientPolicyGate>
    </>
  )
}

/** Apart from the screens, so that what it follows redraws none of them. */
function Upkeep(): null {
  useEffect(() => {
    startMessagesSync()
    startParticipantsSync()
    startConversationsSync()
    startWhispersSync()
    startComputersSync()
    void usePrefs.getState().load()
  }, [])

  useOpenConversationUpkeep()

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
