import { aiWorkspacesApi } from '@/core/api/computers/ai-workspaces'
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { directConversationWith } from '@/core/navigation/openers'
import { useApp } from '@/core/stores/app'
import { findConversation } from '@/core/stores/conversations'

const DEFAULT_HANDOFF_NOTE = '请读取该线程最新进展，检查当前代码/产物状态并继续推进；完成后先跑验证再向我汇报。'

export interface HandoffTarget {
  computerId: string
  agentId: string
  threadId?: string
}

/** Gives the thread back, and wakes the employee: in the open conversation if it is there, else in its own. */
export async function handOffToEmployee({ computerId, agentId, threadId }: HandoffTarget, note: string): Promise<void> {
  await aiWorkspacesApi.t3codeHandoff(computerId, { threadId }, agentId)
  const selected = findConversation(useApp.getState().selectedConversationId)
  const shared = selected?.members.includes(agentId) ? selected : undefined
  const mention = shared?.kind === 'group' ? `@${agentId} ` : ''
  const text = `${mention}[AI 工作台交接${threadId ? ` · 线程 ${threadId}` : ''}]\n${note.trim() || DEFAULT_HANDOFF_NOTE}`
  const result = await sendMessageOptimistic(shared?.id ?? (await directConversationWith(agentId)), text)
  if (result === 'failed') throw new Error('交接消息发送失败，请稍后重试')
}
