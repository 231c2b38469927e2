import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { type BoardReads, boardReads } from './boards/reads'
import { type BoardsData, NO_BOARDS } from './boards/state'
import { type BoardWrites, boardWrites } from './boards/writes'

interface Boards extends BoardsData, BoardReads, BoardWrites {
  reset(): void
}

/** The one copy of the company's boards: screens, dialogs and the chips in chat all read and write through it. */
export const useBoards = createStore<Boards>((set, get) => ({
  ...NO_BOARDS,
  ...boardReads(set, get),
  ...boardWrites(set, get),
  reset: () => set(NO_BOARDS),
}))

onContextChange(() => useBoards.getState().reset())
onEvent('board.changed', ({ kind, boardId, cardId }) => useBoards.getState().applyEvent(kind, boardId, cardId))
onEvent('hello', () => useBoards.getState().catchUp())
