import { useState } from 'react'
import type { ToolActivity } from '@/core/api/live/call-wire'
import { useTranslate } from '@/core/i18n'
import {
  IconBook,
  IconBulb,
  IconChevronDown,
  IconChevronUp,
  type IconComponent,
  IconDocument,
  IconFolder,
  IconLink,
  IconMessage,
  IconScale,
  IconSearch,
} from '@/ui/icons'
import { finishedActivities } from '../tool-activity'

const CHIPS_SHOWN = 3

const TOOL_ACTIVITY_ICONS: Record<ToolActivity['kind'], IconComponent> = {
  knowledge: IconBook,
  rule: IconScale,
  messages: IconMessage,
  files: IconFolder,
  document: IconDocument,
  memory: IconBulb,
  connector: IconLink,
  other: IconSearch,
}

function ToolActivityChip({ activity: { kind, label, state } }: { activity: ToolActivity }) {
  const t = useTranslate()
  const [Icon, result] = [TOOL_ACTIVITY_ICONS[kind], t(`live.tools.${state}`)]
  return (
    <li className="kv-call-lookup" data-state={state} title={`${label} · ${result}`}>
      <Icon />
      <span className="kv-cut">{label}</span>
      <small>{result}</small>
    </li>
  )
}

export function LiveToolActivityBar({ activities, compact }: { activities: ToolActivity[]; compact: boolean }) {
  const t = useTranslate()
  const [open, setOpen] = useState(false)
  const finished = finishedActivities(activities)
  const [newest, n] = [finished.at(-1), finished.length]
  if (!newest) return null
  const folds = compact || n > CHIPS_SHOWN
  const chips = (list: ToolActivity[], className?: string) => (
    <ul className={className} aria-label={t('live.tools.label')}>
      {list.map((activity) => (
        <ToolActivityChip key={activity.id} activity={activity} />
      ))}
    </ul>
  )

  return (
    <section className="kv-call-lookups" aria-label={t('live.tools.label')}>
      <div>
        {!compact && <small>{t('live.tools.label')}</small>}
        {!compact && chips(finished.slice(-CHIPS_SHOWN))}
        {folds && (
          <button type="button" className="kv-more" aria-expanded={open} onClick={() => setOpen(!open)}>
            {compact ? `${t('live.tools.count', { n })} ·` : t('live.tools.all', { n })}
            {compact && (
              <span data-state={newest.state}>
                {t('live.tools.latest', { result: t(`live.tools.${newest.state}`) })}
              </span>
            )}
            {open ? <IconChevronUp /> : <IconChevronDown />}
          </button>
        )}
      </div>
      {folds && open && chips(finished.toReversed(), 'kv-call-lookups-all')}
    </section>
  )
}
