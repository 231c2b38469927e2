import type { ColleagueSummary } from '@/core/api/company/dashboard'
import { useTranslate } from '@/core/i18n'
import { openEmployee } from '@/core/navigation/openers'
import { toolLabel } from '@/core/rules/chat/tools'
import { PersonAvatar, PersonPresenceBadge } from './avatars/person-avatar'
import { OnlineBadge } from './badge'

/** Several stand side by side in a `kv-mates`. */
export function ColleagueCard({ card }: { card: ColleagueSummary }) {
  const t = useTranslate()
  const { person, online, openWorkCount, tags } = card
  const work = card.currentWork ?? card.currentWorkItem
  return (
    <button type="button" className="kv-mate" onClick={() => openEmployee(person.id)}>
      <PersonAvatar person={person} size={56} />
      <span className="kv-mate-name">
        <b className="kv-cut">{person.name}</b>
        <small className="kv-cut">{person.role || '—'}</small>
        {online === false ? <OnlineBadge online={false} /> : <PersonPresenceBadge person={person} />}
      </span>
      <span className="kv-mate-work">
        <span className="flex">
          <small>{t('dash.currentWork')}</small>
          {openWorkCount > 0 && <small>{t('dash.openWorkCount', { n: openWorkCount })}</small>}
        </span>
        {work ? (
          <span className="kv-cut">{work.title}</span>
        ) : (
          <span className="kv-cut kv-none">{t('dash.noCurrentWork')}</span>
        )}
      </span>
      <span className="kv-mate-tools">
        {tags.map((tag) => (
          <i key={tag}>{toolLabel(tag, t)}</i>
        ))}
      </span>
    </button>
  )
}
