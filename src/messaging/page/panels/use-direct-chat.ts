import { directConversationWith, openConversation } from '@/core/navigation/openers'
import { openWhenAnswered } from '@/core/navigation/place'
import { toastFailure } from '@/core/stores/status-toast'
import { useRequest } from '@/ui/use-request'

/** The way from a profile to the direct conversation. After a failure the profile stays. */
export function useDirectChat(participantId: string, onOpened: () => void) {
  const { busy: opening, run } = useRequest()

  function show(conversationId: string) {
    openConversation(conversationId)
    onOpened()
  }

  const open = () => run(() => openWhenAnswered(() => directConversationWith(participantId), show).catch(toastFailure))

  return { opening, open }
}
