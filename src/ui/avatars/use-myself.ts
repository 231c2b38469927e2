import { useBaseTranslate } from '@/core/i18n'
import { useSession } from '@/core/session/session'
import { useParticipants } from '@/core/stores/participants'
import type { AvatarSubject } from './avatar-face'

/** The person as their colleagues see them; until that record is there, as the session names them. */
export function useMyself(): AvatarSubject {
  const t = useBaseTranslate()
  const user = useSession((session) => session.user)
  const participant = useParticipants(({ byId }) => user && byId[user.id])
  if (participant) return participant
  const name = user?.name || t('common.you')
  const [initial = ''] = name.toUpperCase()
  return { id: user?.id || 'me', kind: 'human', name, initial, avatarBg: 'var(--kv-gauge)', status: 'avail' }
}
