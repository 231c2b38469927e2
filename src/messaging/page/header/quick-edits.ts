// The header's edits show at once, and are taken back when the server refuses them.
import { api } from '@/core/api'
import type { Conversation } from '@/core/chat/conversation'
import { changeConversation, useConversations } from '@/core/stores/conversations'
import { toastFailure } from '@/core/stores/status-toast'

async function edit<Field extends 'title' | 'topic' | 'pinned'>(
  conversation: Conversation,
  field: Field,
  value: Conversation[Field],
  save: () => Promise<unknown>,
  failure: string,
): Promise<void> {
  changeConversation(conversation.id, (row) => ({ ...row, [field]: value }))
  try {
    await save()
  } catch (error) {
    console.warn(failure, error)
    toastFailure(error)
    // What a colleague has set meanwhile stays.
    changeConversation(conversation.id, (row) =>
      row[field] === value ? { ...row, [field]: conversation[field] } : row,
    )
  }
}

export function saveTitle(conversation: Conversation, title: string): void {
  if (title)
    void edit(conversation, 'title', title, () => api.setTitle(conversation.id, title), '[title] rename failed')
}

export function saveTopic(conversation: Conversation, text: string): void {
  const topic = text || null
  void edit(conversation, 'topic', topic, () => api.setTopic(conversation.id, topic), '[topic] save failed')
}

export function togglePinned(conversation: Conversation): void {
  const pinned = !conversation.pinned
  const save = () => api.togglePin(conversation.id, pinned).then(useConversations.getState().reload)
  void edit(conversation, 'pinned', pinned, save, '[pin] toggle failed')
}
