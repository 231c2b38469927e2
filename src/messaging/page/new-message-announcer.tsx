import { useEffect, useState } from 'react'
import type { MessageSource } from '@/core/chat/message'
import { conversationPreview } from '@/core/chat/preview'
import { getUserId } from '@/core/session/session'
import { onEvent } from '@/core/transport/events'

/** Tells a screen reader what others write: each message once, when it is finished. */
export function NewMessageAnnouncer({ conversationId }: { conversationId: string }) {
  const [newest, setNewest] = useState<MessageSource | null>(null)
  useEffect(
    () =>
      onEvent('message.new', ({ conversationId: id, message }) => {
        if (id !== conversationId || message.authorId === getUserId()) return
        setNewest((told) => (message.sequence > (told?.sequence ?? 0) ? message : told))
      }),
    [conversationId],
  )
  return (
    <div className="kv-sr" aria-live="polite" data-announcer>
      {newest && <p key={newest.id}>{conversationPreview(newest)}</p>}
    </div>
  )
}
