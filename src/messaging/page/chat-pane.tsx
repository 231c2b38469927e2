import { memo, useRef } from 'react'
import { useApp } from '@/core/stores/app'
import { useConversations } from '@/core/stores/conversations'
import { MessageComposer } from '../composer/message-composer'
import { ComposerGates } from '../gates/composer-gates'
import { PrivateDmNotice } from '../gates/private-dm-notice'
import { ChatEmptyState } from './chat-states'
import { FindBar } from './find-bar'
import { ChatHeader } from './header/chat-header'
import { MessageList } from './message-list'
import type { MessageScrollerHandle } from './scroller/message-scroller'
import { useFind } from './use-find'

export const ChatPane = memo(function ChatPane() {
  const id = useApp((app) => app.selectedConversationId)
  const isListed = useConversations(({ list }) => list.some((row) => row.id === id))
  return (
    <div className="kv-sheet">{id && isListed ? <OpenChat key={id} conversationId={id} /> : <ChatEmptyState />}</div>
  )
})

function OpenChat({ conversationId }: { conversationId: string }) {
  const scroller = useRef<MessageScrollerHandle>(null)
  const find = useFind(conversationId, scroller)
  return (
    <>
      <ChatHeader conversationId={conversationId} searchOpen={find.open} onToggleSearch={find.toggle} />
      {find.open && <FindBar find={find} />}
      <MessageList ref={scroller} conversationId={conversationId} matches={find.matches} />
      <PrivateDmNotice conversationId={conversationId} />
      <ComposerGates conversationId={conversationId}>
        <MessageComposer conversationId={conversationId} />
      </ComposerGates>
    </>
  )
}
