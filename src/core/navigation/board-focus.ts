import { useEffect } from 'react'
import { createStore } from '../store'

interface BoardFocus {
  card: { boardId: string; cardId: string } | null
  focusCard(boardId: string, cardId: string): void
  take(boardId: string): string | null
}

/** A request, good for one use, to bring a card into view when its board is shown. */
export const useBoardFocus = createStore<BoardFocus>((set, get) => ({
  card: null,
  focusCard: (boardId, cardId) => set({ card: { boardId, cardId } }),
  take(boardId) {
    const { card } = get()
    if (card?.boardId !== boardId) return null
    set({ card: null })
    return card.cardId
  },
}))

export function useFocusCardOnOpen(boardId: string, onFocus: (cardId: string) => void): void {
  const request = useBoardFocus(({ card }) => (card?.boardId === boardId ? card : null))
  useEffect(() => {
    const cardId = request && useBoardFocus.getState().take(request.boardId)
    if (cardId) onFocus(cardId)
  }, [request, onFocus])
}
