import { useState } from 'react'
import { useApp } from '@/core/stores/app'
import { useConversation } from '@/core/stores/conversations'

/** The selected conversation. Once there is none, the last one: a screen that slides out must not go blank first. */
export function useOpenConversation() {
  const selected = useConversation(useApp((app) => app.selectedConversationId))
  const [last, setLast] = useState(selected)
  if (selected && selected !== last) setLast(selected)
  return selected ?? last
}
