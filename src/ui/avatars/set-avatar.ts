import { useParticipants } from '@/core/stores/participants'
import { invalidateAvatar } from './avatar-cache'

/** Shows a changed picture at once. The cached one goes first: the new picture may have the old one's address. */
export function setParticipantAvatar(participantId: string, avatarUrl: string | null): void {
  invalidateAvatar(participantId)
  useParticipants.getState().applyAvatar(participantId, avatarUrl)
}
