import { memo, useRef } from 'react'
import { useTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { Button } from '@/ui/button'
import { IconFolder } from '@/ui/icons'
import { takeLostFocusLater } from '@/ui/layers/focus'
import { MessageComposer } from '../composer/message-composer'
import { ComposerGates } from '../gates/composer-gates'
import { PrivateDmNotice } from '../gates/private-dm-notice'
import { ChatEmptyState } from './chat-states'
import { FindBar } from './find-bar'
import { ChatHeader } from './header/chat-header'
import { MessageList } from './message-list'
import type { MessageScrollerHandle } from './scroller/message-scroller'
import { useFind } from './use-find'

interface ChatPaneProps {
  /** While the conversation has a project whose panel isn't shown. */
  onShowProject?(): void
}

export const ChatPane = memo(function ChatPane(props: ChatPaneProps) {
  const id = useApp((app) => app.selectedConversationId)
  const isListed = useConversations(({ list }) => list.some((row) => row.id === id))
  return (
    <div className="kv-chat-pane">
      <div className="kv-sheet">
        {id && isListed ? <OpenChat key={id} conversationId={id} {...props} /> : <ChatEmptyState />}
      </div>
    </div>
  )
})

function OpenChat({ conversationId, onShowProject }: ChatPaneProps & { conversationId: string }) {
  const scroller = useRef<MessageScrollerHandle>(null)
  const find = useFind(conversationId, scroller)
  return (
    <>
      <ChatHeader conversationId={conversationId} searchOpen={find.open} onToggleSearch={find.toggle} />
      {find.open && <FindBar find={find} />}
      <MessageList ref={scroller} conversationId={conversationId} matches={find.matches} />
      {onShowProject && <ShowProjectButton onClick={onShowProject} />}
      <PrivateDmNotice conversationId={conversationId} />
      <ComposerGates conversationId={conversationId}>
        <MessageComposer conversationId={conversationId} />
      </ComposerGates>
    </>
  )
}

function ShowProjectButton({ onClick }: { onClick(): void }) {
  const t = useTranslate()
  return (
    <div className="kv-panel-show">
      <Button ref={takeLostFocusLater} size="small" icon={<IconFolder />} onClick={onClick}>
        {t('chatp.show')}
      </Button>
    </div>
  )
}
