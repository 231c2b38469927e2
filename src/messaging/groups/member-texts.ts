import type { ParticipantKind } from '@/core/api/company/participants'
import type { BaseTranslate } from '@/core/i18n'

export const roleText = ({ role, kind }: { role?: string | null; kind: ParticipantKind }, t: BaseTranslate) =>
  role || t(kind === 'human' ? 'convo.roleHuman' : 'convo.roleAgent')

export const memberCountText = ({ members }: { members: readonly string[] }, t: BaseTranslate) =>
  t(members.length === 1 ? 'convo.member' : 'convo.members', { n: members.length })
