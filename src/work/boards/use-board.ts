import { useEffect, useMemo, useState } from 'react'
import type { BoardSnapshot } from '@/core/api/work/boards'
import { useResource } from '@/core/resource'
import { visibleBoardCards } from '@/core/rules/work/boards'
import { readStored, writeStored } from '@/core/storage'
import { useBoards } from '@/core/stores/boards'

/** Loads the list whenever a screen appears, and keeps a board selected. */
export function useBoardList() {
  const list = useBoards((boards) => boards.list)
  const selectedId = useBoards((boards) => boards.selectedId)
  const includeArchived = useBoards((boards) => boards.includeArchived)
  const { error, loading, reload } = useResource(`boards:${includeArchived}`, () => useBoards.getState().awaitList(), {
    refreshOnHello: false,
  })
  useEffect(() => {
    if (!selectedId && list[0]) useBoards.getState().selectBoard(list[0].id)
  }, [selectedId, list])
  return { list, loading, selectedId, error: list.length ? null : error, retry: reload }
}

function useShowCancelledCards(boardId: string) {
  const key = `kovra:board:show-cancelled:${boardId}`
  const [shown, setShown] = useState(() => readStored(key) === '1')
  function show(next: boolean) {
    setShown(next)
    writeStored(key, next ? '1' : null)
  }
  return [shown, show] as const
}

/** For a component that is made anew for each board. */
export function useShownCards({ id, cards }: BoardSnapshot) {
  const [cancelled, showCancelled] = useShowCancelledCards(id)
  const [paused, showPaused] = useState(false)
  const visible = useMemo(() => visibleBoardCards(cards, { paused, cancelled }), [cards, paused, cancelled])
  const countOf = (status: string) => cards.filter(({ workItemStatus }) => workItemStatus === status).length
  const toggles = [
    { name: 'Paused', n: countOf('paused'), checked: paused, onCheckedChange: showPaused },
    { name: 'Cancelled', n: countOf('cancelled'), checked: cancelled, onCheckedChange: showCancelled },
  ] as const
  return {
    cardsIn: (columnId: string) => visible.filter((card) => card.columnId === columnId),
    toggles: toggles.filter(({ n }) => n > 0),
  }
}
