import { useShallow } from 'zustand/react/shallow'
import type { BaseTranslate } from '../i18n'
import { useUserId } from '../session/session'
import { useMessages } from '../stores/messages'
import { useParticipants } from '../stores/participants'
import { knownMembers, type Participant } from './participant'

/** Who else is writing in this conversation, in the order in which they began. */
export function useTypists(conversationId: string): Participant[] {
  const userId = useUserId()
  const ids = useMessages((messages) => messages.typing[conversationId])
  return useParticipants(useShallow(({ byId }) => knownMembers(ids ?? [], byId).filter(({ id }) => id !== userId)))
}

export const typistName = ({ name, kind }: Participant, t: BaseTranslate) =>
  name.trim() || t(kind === 'agent' ? 'mclist.fallbackAgent' : 'mclist.fallbackSomeone')
