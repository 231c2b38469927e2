import { extendedApi } from '@/core/api/extended'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { translate } from '@/core/i18n'
import { directConversationWith } from '@/core/navigation/openers'
import { useApp } from '@/core/stores/app'
import { findConversation } from '@/core/stores/conversations'

export interface ThreadHandoff {
  computerId: string
  agentId: string
  threadId?: string
}

/** Gives the thread back, and wakes the employee: in the open conversation if it is there, else in its own. */
export async function handOffToEmployee({ computerId, agentId, threadId }: ThreadHandoff, note: string): Promise<void> {
  await extendedApi.t3codeHandoff(computerId, { threadId }, agentId)
  const selected = findConversation(useApp.getState().selectedConversationId)
  const shared = selected?.members.includes(agentId) ? selected : undefined
  const mention = shared?.kind === 'group' ? `@${agentId} ` : ''
  const heading = threadId
    ? translate('aiWorkspace.handOff.messageThread', { id: threadId })
    : translate('aiWorkspace.handOff.message')
  const text = `${mention}${heading}\n${note.trim() || translate('aiWorkspace.handOff.defaultNote')}`
  const result = await sendMessageOptimistic(shared?.id ?? (await directConversationWith(agentId)), text)
  if (result === 'failed') throw new Error(translate('aiWorkspace.handOff.unsent'))
}
