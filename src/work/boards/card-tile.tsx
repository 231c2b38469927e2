import { type DragEvent, memo } from 'react'
import { Virtualizer } from 'virtua'
import type { BoardCard, ColumnKind } from '@/core/api/work/boards'
import { isOneOf } from '@/core/rules/values'
import { SURFACED_WORK_ITEM_STATUSES } from '@/core/rules/work/work-items'
import { useParticipants } from '@/core/stores/participants'
import { MiniAvatar } from '@/ui/avatars/avatar'
import { AiBadge } from '@/ui/badge'
import { DueDate } from '@/ui/due-date'
import { IconAt, IconMessage } from '@/ui/icons'
import { WorkRowStatusBadge } from '@/ui/work-status-badge'
import { CardTextTokens } from './card/card-text'

export const CARD_DRAG_TYPE = 'text/mirvox-card'
/** Up to here a column is drawn whole, and the browser's own search finds every card. */
const MOST_DRAWN_WHOLE = 60

interface TileProps {
  columnKind: ColumnKind | null
  today: string
  readOnly: boolean
  onOpen(cardId: string): void
}

export function CardTiles({ cards, ...props }: TileProps & { cards: BoardCard[] }) {
  const tile = (card: BoardCard) => <BoardCardTile key={card.id} card={card} {...props} />
  const isLong = cards.length > MOST_DRAWN_WHOLE
  return (
    <div className="kv-tiles" data-long={isLong}>
      {isLong ? <Virtualizer data={cards}>{tile}</Virtualizer> : cards.map(tile)}
    </div>
  )
}

const BoardCardTile = memo(({ card, columnKind, today, readOnly, onOpen }: TileProps & { card: BoardCard }) => {
  const status = card.workItemStatus === 'waiting' ? 'waiting_input' : card.workItemStatus
  const hasBadge = isOneOf(SURFACED_WORK_ITEM_STATUSES, status)
  function startDrag({ dataTransfer }: DragEvent) {
    dataTransfer.setData(CARD_DRAG_TYPE, card.id)
    dataTransfer.effectAllowed = 'move'
  }
  // The title's chips are links of their own, so the button lies under the content rather than around it.
  return (
    <article className="kv-card kv-work" draggable={!readOnly} onDragStart={startDrag}>
      <button type="button" aria-label={card.title} onClick={() => onOpen(card.id)} />
      <span>
        <CardTextTokens text={card.title} />
      </span>
      {(hasBadge || card.dueOn) && (
        <span className="kv-work-state">
          {hasBadge && <WorkRowStatusBadge compact row={{ status: 'doing', workItemStatus: status }} />}
          <DueDate dueOn={card.dueOn} columnKind={columnKind} today={today} />
        </span>
      )}
      <TileFoot card={card} />
    </article>
  )
})

function TileFoot({ card: { assigneeId, mentions, commentCount } }: { card: BoardCard }) {
  const byId = useParticipants((participants) => participants.byId)
  const assignee = byId[assigneeId ?? '']
  const mentioned = assigneeId ? [] : mentions.slice(0, 3).map((id) => `@${byId[id]?.name ?? id}`)
  if (!assignee && mentioned.length === 0 && commentCount === 0) return null
  return (
    <span className="kv-work-foot">
      {assignee && <MiniAvatar p={assignee} size={18} />}
      {mentioned.length > 0 && <IconAt />}
      <span className="kv-cut">{assignee?.name ?? mentioned.join(' ')}</span>
      {assignee?.kind === 'agent' && <AiBadge />}
      {commentCount > 0 && (
        <small>
          <IconMessage />
          {commentCount}
        </small>
      )}
    </span>
  )
}
