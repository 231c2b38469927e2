import { type ComponentType, useState } from 'react'
import type { BoardCard, BoardSnapshot } from '@/core/api/work/boards'
import { useBaseTranslate } from '@/core/i18n'
import { useFocusCardOnOpen } from '@/core/navigation/board-focus'
import { useBoards } from '@/core/stores/boards'
import { toastFailure } from '@/core/stores/status-toast'
import { LoadFailed, Skeleton } from '@/ui/states'
import { CardDetailPanel } from './card/card-panel'

export interface BoardProps {
  board: BoardSnapshot
  openCardId: string | null
  onOpenCard(cardId: string): void
}

/** A board in its desktop or its phone form, with the panel of the card that is open. */
export function LoadedBoard({ boardId, View }: { boardId: string; View: ComponentType<BoardProps> }) {
  const t = useBaseTranslate()
  const board = useBoards(({ snapshots }) => snapshots[boardId])
  const loading = useBoards(({ loadingBoardId }) => loadingBoardId === boardId)
  const [openCardId, setOpenCardId] = useState<string | null>(null)
  const [lastOpen, setLastOpen] = useState<BoardCard>()
  useFocusCardOnOpen(boardId, setOpenCardId)
  const retry = () => useBoards.getState().loadBoard(boardId).catch(toastFailure)
  if (!board)
    return (
      <div className="p-4">
        {loading ? <Skeleton rows={4} /> : <LoadFailed error={t('common.noData')} onRetry={retry} />}
      </div>
    )

  const found = board.cards.find(({ id }) => id === openCardId)
  if (found && found !== lastOpen) setLastOpen(found)
  const card = found ?? (lastOpen?.id === openCardId ? lastOpen : undefined)
  return (
    <>
      <View board={board} openCardId={openCardId} onOpenCard={setOpenCardId} />
      {card && (
        <CardDetailPanel key={card.id} board={board} card={card} gone={!found} onClose={() => setOpenCardId(null)} />
      )}
    </>
  )
}
