import { isMobileNow } from '@/core/device/window-size'
import { rememberPlace } from '@/core/navigation/place'
import { type AppState, type AppView, useApp } from '@/core/stores/app'
import { useBoards } from '@/core/stores/boards'
import { useDocuments } from '@/core/stores/documents'
import type { EntityType } from '@/core/text/entity-ids'

/** A desktop has peeks only beside the chat. A phone raises them anywhere, and has no views in their place. */
const hasPeeks = () => useApp.getState().view === 'conversations' || isMobileNow()

/** As a peek where there are peeks; otherwise on its own page. */
function show(page: AppView, openPeek: (app: AppState) => void): void {
  const app = useApp.getState()
  if (hasPeeks()) openPeek(app)
  else app.setView(page)
}

function openBoard(boardId: string, cardId?: string): void {
  useBoards.getState().selectBoard(boardId)
  show('boards', (app) => app.openBoardPeek(boardId, cardId))
}

async function openCard(id: string): Promise<void> {
  const isSamePlace = rememberPlace()
  const lookup = await useBoards
    .getState()
    .loadCard(id)
    .catch(() => null)
  if (!isSamePlace()) return
  if (lookup) openBoard(lookup.board.id, lookup.card.id)
  else if (!hasPeeks()) useApp.getState().setView('boards')
}

export const OPEN_ENTITY: Record<EntityType, (id: string) => void> = {
  document(id) {
    useDocuments.getState().select(id)
    show('documents', (app) => app.openDocumentPeek(id))
  },
  board: openBoard,
  card: openCard,
  calendar: (id) => show('calendar', (app) => app.openCalendarEventPeek(id)),
}
