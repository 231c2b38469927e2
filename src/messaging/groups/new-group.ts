import { activeParticipants, type Participant } from '@/core/chat/participant'
import type { BaseTranslate } from '@/core/i18n'

/** Who can be picked for a new group: digital employees first, each kind by name. */
export function groupCandidates(
  participants: Participant[],
  isOffered: (each: Participant) => boolean,
  locale: string,
) {
  const rank = ({ kind }: Participant) => Number(kind !== 'agent')
  return activeParticipants(participants)
    .filter(isOffered)
    .sort((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name, locale))
}

export function defaultGroupTitle(names: string[], t: BaseTranslate): string {
  const [first = '', second, third] = names
  if (!third) return second ? `${first} & ${second}` : first
  const last = names.length > 3 ? t('msgview.nMore', { n: names.length - 2 }) : third
  return `${first}${t('msgview.typingSep')}${second} & ${last}`
}
