import { useEffect, useRef } from 'react'
import type { BoardCard, ColumnKind } from '@/core/api/work/boards'
import { prefersReducedMotion } from '@/core/device/motion'
import { useBaseTranslate } from '@/core/i18n'
import { useBoards } from '@/core/stores/boards'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { Badge } from '@/ui/badge'
import { DueDate } from '@/ui/due-date'
import { DateTimePicker } from '@/ui/forms/date-time-picker'
import { FieldError } from '@/ui/forms/form-field'
import { useRequest } from '@/ui/use-request'

/** Until the panel has its width. */
const SCROLL_DELAY_MS = 80

interface PeekCardRowProps {
  boardId: string
  card: BoardCard
  columnKind: ColumnKind | null
  today: string
  focused: boolean
}

export function PeekCardRow({ boardId, card, columnKind, today, focused }: PeekCardRowProps) {
  const t = useBaseTranslate()
  const row = useRef<HTMLLIElement>(null)
  const { busy, error, run } = useRequest((failure) => {
    console.warn('[boards] due date update failed', failure)
    return t('boards.dueSaveFailed')
  })
  const setDueDate = (picked: string) =>
    run(() => useBoards.getState().patchCard(boardId, card.id, { dueOn: picked.slice(0, 10) || null }))

  useEffect(() => {
    if (!focused) return
    const behavior = prefersReducedMotion() ? 'auto' : 'smooth'
    const timer = setTimeout(
      () => row.current?.scrollIntoView({ behavior, block: 'center', inline: 'center' }),
      SCROLL_DELAY_MS,
    )
    return () => clearTimeout(timer)
  }, [focused])

  return (
    <li ref={row} className="kv-peek-card" aria-current={focused || undefined}>
      {focused && (
        <Badge tone="blue" compact>
          {t('peek.openedFromChat')}
        </Badge>
      )}
      <b>{card.title}</b>
      <DueDate dueOn={card.dueOn} columnKind={columnKind} today={today} />
      <DateTimePicker
        mode="date"
        allowClear
        ariaLabel={t('boards.dueDate')}
        placeholder={t('boards.addDueDate')}
        className={card.dueOn ? 'kv-input-small' : undefined}
        compact={!card.dueOn}
        disabled={busy}
        value={card.dueOn ?? ''}
        onChange={setDueDate}
      />
      {error && <FieldError>{error}</FieldError>}
      <CardFooter card={card} />
    </li>
  )
}

function CardFooter({ card: { assigneeId, mentions, commentCount } }: { card: BoardCard }) {
  const t = useBaseTranslate()
  const people = useParticipants(({ byId }) => byId)
  const assignee = people[assigneeId ?? '']
  if (!assignee && commentCount === 0 && mentions.length === 0) return null
  const mentioned = mentions.slice(0, 2).map((id) => `@${people[id]?.name ?? id}`)
  return (
    <div className="kv-work-foot">
      {assignee && <Avatar p={assignee} size={18} showStatus={false} />}
      <span className="kv-cut">{assignee?.name ?? mentioned.join(' ')}</span>
      {commentCount > 0 && <small>{t('peek.commentsCount', { count: commentCount })}</small>}
    </div>
  )
}
