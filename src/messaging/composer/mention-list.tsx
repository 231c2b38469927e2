import { useBaseTranslate } from '@/core/i18n'
import { Avatar } from '@/ui/avatars/avatar'
import { SuggestionList, type SuggestionRow } from '@/ui/suggestions/suggestion-list'
import { EVERYONE_ID, EVERYONE_PICTURE } from './field/content'
import type { MentionCandidate } from './mention-query'
import { SURFACE_TEXTS } from './surfaces'
import type { Composer } from './use-composer'

export function MentionList({ composer: { mentions, surface }, title }: { composer: Composer; title: string }) {
  const t = useBaseTranslate()
  const texts = SURFACE_TEXTS[surface]
  const size = surface === 'phone' ? 28 : 26

  function row(candidate: MentionCandidate): SuggestionRow {
    if (candidate.kind === 'all') {
      const face = <img src={EVERYONE_PICTURE} alt="" width={size} height={size} />
      return { key: EVERYONE_ID, face, title: t(texts.everyone), hint: t(texts.everyoneHint) }
    }
    const { id, name, role } = candidate.participant
    const face = <Avatar p={candidate.participant} size={size} showStatus={false} />
    return { key: id, face, title: name, hint: role ? `@${id} · ${role}` : `@${id}` }
  }

  return <SuggestionList above suggestions={mentions.suggestions} label={title} row={row} />
}
