import { type BaseKey, translateBase } from '../i18n'
import { useBoards } from '../stores/boards'
import { useCalendar } from '../stores/calendar'
import { useDocuments } from '../stores/documents'
import { ENTITY_ID_PATTERN, type EntityType, entityRefOf } from '../text/entity-ids'

const withId = <Item extends { id: string }>(items: readonly Item[], id: string) => items.find((item) => item.id === id)

const KINDS: Record<EntityType, { label: BaseKey; titleOf(id: string): string | undefined }> = {
  document: { label: 'msgview.cardDocument', titleOf: (id) => withId(useDocuments.getState().list, id)?.title },
  board: { label: 'msgview.cardKanban', titleOf: (id) => withId(useBoards.getState().list, id)?.title },
  card: { label: 'msgview.cardKanbanCard', titleOf: (id) => useBoards.getState().cardLookups[id]?.card.title },
  calendar: { label: 'msgview.cardCalendar', titleOf: (id) => withId(useCalendar.getState().events, id)?.title },
}

/** An id within an address belongs to the address. */
const WRITTEN_ID = new RegExp(`(?<![/=])${ENTITY_ID_PATTERN.source}`, 'g')

export function referenceIdsToNames(text: string): string {
  return text.replace(WRITTEN_ID, (id) => {
    const kind = KINDS[entityRefOf(id)?.type ?? 'document']
    return kind.titleOf(id)?.trim() || translateBase(kind.label)
  })
}

/** For a line of a message that has no room for chips: what it refers to, by title, or by kind until that is loaded. */
export function useReferenceNames(text: string): string {
  const named = () => referenceIdsToNames(text)
  useDocuments(named)
  useBoards(named)
  return useCalendar(named)
}
