import { directConversationWith, openConversation } from '@/core/navigation/openers'
import { rememberPlace } from '@/core/navigation/place'
import { runIfContextUnchanged } from '@/core/session/session'
import { toastFailure } from '@/core/stores/status-toast'
import { useRequest } from '@/ui/use-request'

/** The way from a profile to the direct conversation. After a failure the profile stays. */
export function useDirectChat(participantId: string, onOpened: () => void) {
  const { busy: opening, run } = useRequest()

  function show(conversationId: string) {
    openConversation(conversationId)
    onOpened()
  }

  const open = () =>
    run(() =>
      runIfContextUnchanged(() => directConversationWith(participantId), show, rememberPlace()).catch(toastFailure),
    )

  return { opening, open }
}
