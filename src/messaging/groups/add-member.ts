import { api } from '@/core/api'
import { useConversations } from '@/core/stores/conversations'

export async function addMember(groupId: string, participantId: string) {
  const answer = await api.addMember(groupId, participantId)
  await useConversations.getState().reload()
  return answer
}
