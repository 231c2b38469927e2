import { memo } from 'react'
import type { Message } from '@/core/chat/message'
import type { Participant } from '@/core/chat/participant'
import { useUserId } from '@/core/session/session'
import { Avatar } from '@/ui/avatars/avatar'
import { joinClassNames } from '@/ui/class-names'
import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { DeliveryLine } from './delivery-line'
import { isStuck } from './message-actions'

export interface MessageBubbleProps {
  msg: Message
  author?: Participant | null
  /** Milliseconds before it rises in. */
  delay?: number
  animate?: boolean
}

export function MessageBubble({ msg, author }: MessageBubbleProps) {
  const own = useUserId() === msg.authorId
  if (msg.kind === 'system' || !author) return null
  return (
    <div id={`m-${msg.id}`} className={joinClassNames('kv-msg', own && 'kv-msg-own')} aria-busy={msg.streaming}>
      <Avatar p={author} size={38} />
      <div className="kv-msg-main">
        <div className="kv-msg-head">
          <b>{author.name}</b>
          <time>{msg.at}</time>
        </div>
        <MarkdownBody
          className="kv-bubble"
          body={msg.body}
          conversationId={msg.conversationId}
          streaming={msg.streaming}
        />
        {isStuck(msg) && <DeliveryLine msg={msg} />}
      </div>
    </div>
  )
}

export const MemoMessageBubble = memo(MessageBubble)
