import { useState } from 'react'
import { directConversationWith, openConversation } from '@/core/navigation/openers'
import { runIfContextUnchanged } from '@/core/session/session'
import { toastFailure } from '@/core/stores/status-toast'

/** The way from a profile to the direct conversation. After a failure the profile stays. */
export function useDirectChat(participantId: string, onOpened: () => void) {
  const [opening, setOpening] = useState(false)

  async function open() {
    setOpening(true)
    try {
      await runIfContextUnchanged(
        () => directConversationWith(participantId),
        (conversationId) => {
          openConversation(conversationId)
          onOpened()
        },
      )
    } catch (error) {
      console.warn('[dm] open failed', error)
      toastFailure(error)
    }
    setOpening(false)
  }

  return { opening, open }
}
