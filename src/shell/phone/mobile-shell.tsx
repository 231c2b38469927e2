import { type ReactNode, useEffect } from 'react'
import { whenIdle } from '@/core/device/when-idle'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { useOpenWhisper } from '@/core/navigation/open-whisper'
import { Slot } from '@/core/registry'
import { type MobileStack, useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { ConnectionNotice } from '../connection-notice'
import { startPush } from '../push/phone-push'
import { MobilePageOverlay } from './page-overlay'
import { MobilePeeks } from './peeks'
import { usePhoneNavigation } from './phone-navigation'
import { MobileChatDetails, MobileChatView, MobileParticipantProfile, MobileWhisperRoom, OpenThread } from './screens'
import { Stack } from './stack'
import { TabViews } from './tab-views'
import './mobile-shell.css'

/** Full-screen layers, the topmost first; each lies over what it holds. */
export function MobileShell({ followsDesktop = false }: { followsDesktop?: boolean }) {
  usePhoneNavigation(followsDesktop)
  useEffect(() => void startPush(), [])
  useEffect(() => whenIdle(MobileChatView.preload), [])
  return (
    <main ref={takeLostFocusLater} className="kv-phone-shell" tabIndex={-1}>
      <ConnectionNotice />
      <Slot name="MobileLiveCallOverlay" props={{}} />
      <div className="kv-screens">
        <ProfileSheet>
          <MobilePeeks>
            <MobilePageOverlay>
              <ChatSheets>
                <TabsWithWhisperRoom />
              </ChatSheets>
            </MobilePageOverlay>
          </MobilePeeks>
        </ProfileSheet>
      </div>
    </main>
  )
}

function ProfileSheet({ children }: { children: ReactNode }) {
  const t = useBaseTranslate()
  const id = useApp((app) => app.infoAgentId)
  const sheet = id
    ? { key: `participant-${id}`, name: t('mpinfo.profileTitle'), content: <MobileParticipantProfile /> }
    : null
  return (
    <Stack sheet={sheet} onDismiss={useApp.getState().closeAgentInfo}>
      {children}
    </Stack>
  )
}

/** A conversation that isn't listed yet has nothing to show. */
function useShownStack(): MobileStack {
  const selectedId = useApp((app) => app.selectedConversationId)
  const stack = useApp((app) => app.mobileStack)
  const onChatsTab = useApp((app) => app.view === 'conversations')
  const listed = useConversations(({ list }) => list.some(({ id }) => id === selectedId))
  useEffect(() => {
    if (!selectedId && stack !== 'list') useApp.getState().pushMobileStack('list')
  }, [selectedId, stack])
  return onChatsTab && listed ? stack : 'list'
}

function ChatSheets({ children }: { children: ReactNode }) {
  const t = useTranslate()
  const stack = useShownStack()
  const { pushMobileStack } = useApp.getState()
  const chat = { key: 'chat', name: t('shell.sheet.chat'), content: <MobileChatView /> }
  const details = { key: 'info', name: t('shell.sheet.details'), content: <MobileChatDetails /> }
  return (
    <Stack sheet={stack === 'info' ? details : null} onDismiss={() => pushMobileStack('chat')}>
      <ThreadSheet overChat={stack !== 'list'}>
        <Stack sheet={stack === 'list' ? null : chat} onDismiss={() => pushMobileStack('list')}>
          {children}
        </Stack>
      </ThreadSheet>
    </Stack>
  )
}

function ThreadSheet({ overChat, children }: { overChat: boolean; children: ReactNode }) {
  const t = useBaseTranslate()
  const thread = useApp((app) => (app.openThread?.convoId === app.selectedConversationId ? app.openThread : null))
  const close = useApp.getState().closeThreadView
  const sheet =
    overChat && thread
      ? { key: thread.rootId, name: t('thread.title'), content: <OpenThread {...thread} onClose={close} /> }
      : null
  return (
    <Stack sheet={sheet} onDismiss={close}>
      {children}
    </Stack>
  )
}

function TabsWithWhisperRoom() {
  const t = useTranslate()
  const { threadId, select } = useOpenWhisper()
  const showsWhispers = useApp((app) => app.view === 'whispers')
  const close = () => select(null)
  const room =
    showsWhispers && threadId
      ? { key: threadId, name: t('user.whispers'), content: <MobileWhisperRoom threadId={threadId} onBack={close} /> }
      : null
  return (
    <Stack sheet={room} onDismiss={close}>
      <TabViews onSelectPair={select} />
    </Stack>
  )
}
