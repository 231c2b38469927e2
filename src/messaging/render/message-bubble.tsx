import { memo, useEffect } from 'react'
import type { Message } from '@/core/chat/message'
import type { Participant } from '@/core/chat/participant'
import { AuthorBubble } from './author-bubble'
import { deferred, prefetchDeferred } from './deferred'
import type { RiseProps } from './rise'
import { SystemRow } from './system/system-row'
import './references/register-chips'
import './message-bubble.css'

const WhisperLinkCard = deferred(async () => (await import('./whisper-link-card')).WhisperLinkCard)

export interface MessageBubbleProps extends RiseProps {
  msg: Message
  author?: Participant | null
}

export function MessageBubble({ msg, author, ...rise }: MessageBubbleProps) {
  useEffect(prefetchDeferred, [])
  if (msg.kind === 'whisper-link') return <WhisperLinkCard msg={msg} />
  if (msg.kind === 'system') return <SystemRow msg={msg} {...rise} />
  return author ? <AuthorBubble msg={msg} author={author} {...rise} /> : null
}

export const MemoMessageBubble = memo(MessageBubble)
