import type { ColumnKind } from '@/core/api/work/boards'
import { useBaseTranslate } from '@/core/i18n'
import { dueDateState } from '@/core/rules/work/boards'

const LOOKS = {
  overdue: ['boards.overdue', 'kv-text-red font-semibold'],
  unclassified: ['boards.pastDueUnclassified', 'kv-text-amber font-semibold'],
  today: ['boards.dueToday', 'kv-text-blue font-semibold'],
  date: ['boards.dueDate', undefined],
} as const

export function DueDate({
  dueOn,
  columnKind,
  today,
}: {
  dueOn: string | null
  columnKind: ColumnKind | null
  today: string
}) {
  const t = useBaseTranslate()
  const state = dueDateState(dueOn, columnKind, today)
  if (state === 'none') return null
  return (
    <small className={LOOKS[state][1]}>
      {t(LOOKS[state][0])}: {dueOn}
    </small>
  )
}
