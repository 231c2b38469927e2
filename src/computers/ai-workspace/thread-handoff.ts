import { extendedApi } from '@/core/api/extended'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { translate } from '@/core/i18n'
import { directConversationWith } from '@/core/navigation/openers'
import { useApp } from '@/core/stores/app'
import { findConversation } from '@/core/stores/conversations'

/** An employee acts on it, so it is the same in every language, as the message's heading is. */
const DEFAULT_HANDOFF_NOTE = '请读取该线程最新进展，检查当前代码/产物状态并继续推进；完成后先跑验证再向我汇报。'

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
  const thread = threadId ? ` · 线程 ${threadId}` : ''
  const text = `${mention}[AI 工作台交接${thread}]\n${note.trim() || DEFAULT_HANDOFF_NOTE}`
  const result = await sendMessageOptimistic(shared?.id ?? (await directConversationWith(agentId)), text)
  if (result === 'failed') throw new Error(translate('aiWorkspace.handOff.unsent'))
}
