import { useEffect } from 'react'
import { boardColumnTitle } from '@/core/format/labels'
import { shortDateOrRecently } from '@/core/format/relative-time'
import { useToday } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import type { Slots } from '@/core/slots'
import { useApp } from '@/core/stores/app'
import { useBoards } from '@/core/stores/boards'
import { IconColumns } from '@/ui/icons'
import { PeekCardRow } from './peek-card-row'
import { PeekFrame, PeekLoading, PeekUnavailable } from './peek-frame'

async function loadIfMissing(boardId: string): Promise<void> {
  const { snapshots, loadBoard } = useBoards.getState()
  if (!snapshots[boardId]) await loadBoard(boardId)
}

export function BoardPeek({ boardId, focusCardId, onClose, onOpenFull }: Slots['BoardPeek'] & { onOpenFull?(): void }) {
  const t = useBaseTranslate()
  const board = useBoards(({ snapshots }) => snapshots[boardId])
  const isFetching = useBoards(({ loadingBoardId }) => loadingBoardId === boardId)
  const { loading } = useResource(boardId, () => loadIfMissing(boardId))
  const today = useToday()
  useEffect(() => {
    const { list, loadingList, loadList } = useBoards.getState()
    if (!loadingList && !list.some(({ id }) => id === boardId)) loadList().catch(() => {})
  }, [boardId])
  const frame = { icon: <IconColumns />, onClose }

  if (!board && (loading || isFetching)) return <PeekLoading {...frame} title={t('peek.openingBoard')} />
  if (!board)
    return <PeekUnavailable {...frame} title={t('peek.boardUnavailable')} detail={t('peek.boardUnavailableDetail')} />

  const { title, description, columns, cards, updatedAt } = board
  const meta = t('peek.boardMeta', {
    columns: columns.length,
    cards: cards.length,
    time: shortDateOrRecently(updatedAt, t),
  })
  return (
    <PeekFrame key={boardId} {...frame} label={t('peek.labelBoard')} title={title} meta={meta} onOpenFull={onOpenFull}>
      {description && <p className="kv-peek-about">{description}</p>}
      <div className="kv-peek-columns">
        {columns.map(({ id, title, kind }) => {
          const own = cards.filter(({ columnId }) => columnId === id).sort((a, b) => a.position - b.position)
          return (
            <section key={id}>
              <h3>
                <span className="kv-cut">{boardColumnTitle(title, t)}</span> <small>{own.length}</small>
              </h3>
              <ul className="kv-scroll">
                {own.map((card) => (
                  <PeekCardRow
                    key={card.id}
                    boardId={boardId}
                    card={card}
                    columnKind={kind}
                    today={today}
                    focused={card.id === focusCardId}
                  />
                ))}
                {own.length === 0 && <li className="kv-empty">{t('peek.empty')}</li>}
              </ul>
            </section>
          )
        })}
      </div>
    </PeekFrame>
  )
}

export function BoardPeekAside() {
  const boardId = useApp((app) => app.openBoardId)
  const focusCardId = useApp((app) => app.openBoardCardId)
  const { closeBoardPeek, setView } = useApp.getState()
  function onOpenFull() {
    useBoards.getState().selectBoard(boardId)
    closeBoardPeek()
    setView('boards')
  }
  return (
    boardId && (
      <BoardPeek boardId={boardId} focusCardId={focusCardId} onClose={closeBoardPeek} onOpenFull={onOpenFull} />
    )
  )
}
