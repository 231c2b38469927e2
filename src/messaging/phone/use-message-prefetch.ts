import { useEffect } from 'react'
import { whenIdle } from '@/core/device/when-idle'
import { useConversations } from '@/core/stores/conversations'
import { useMessages } from '@/core/stores/messages'

const PREFETCHED_CHATS = 12
const LONGEST_WAIT_MS = 1500

/** Fetches the first conversations' messages, one in each idle moment, so that they open at once. */
export function useMessagePrefetch(): void {
  const count = useConversations(({ list }) => list.length)
  useEffect(() => {
    const waiting = useConversations.getState().list.slice(0, Math.min(count, PREFETCHED_CHATS))
    let cancel: (() => void) | undefined
    function visitNext() {
      const row = waiting.shift()
      if (!row) return
      const visit = () => {
        void useMessages.getState().loadConversation(row.id)
        visitNext()
      }
      cancel = whenIdle(visit, { timeout: LONGEST_WAIT_MS })
    }
    visitNext()
    return () => cancel?.()
  }, [count])
}
