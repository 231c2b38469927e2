import { useConversation } from '@/core/stores/conversations'
import { ContextMenu } from '@/ui/layers/menu'
import type { Point } from '@/ui/layers/placement'
import { conversationActions } from './conversation-actions'

export function RowMenu({ conversationId, ...menu }: Point & { conversationId: string; onClose(): void }) {
  const conversation = useConversation(conversationId)
  if (!conversation) return null
  return <ContextMenu {...menu} label={conversation.title} items={conversationActions(conversation, 'menu')} />
}
