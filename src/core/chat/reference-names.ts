import { useBoards } from '../stores/boards'
import { useCalendar } from '../stores/calendar'
import { useDocuments } from '../stores/documents'
import { useParticipants } from '../stores/participants'
import { ENTITY_ID_PATTERN, type EntityType, entityRefOf } from '../text/entity-ids'
import { mentionIdsToNames } from '../text/mentions'
import { useAskOnce } from './ask-once'

const titleIn = (list: readonly { id: string; title: string }[], id: string) =>
  list.find((each) => each.id === id)?.title

const TITLES: Record<EntityType, (id: string) => string | undefined> = {
  document: (id) => titleIn(useDocuments.getState().list, id),
  board: (id) => titleIn(useBoards.getState().list, id),
  card: (id) => useBoards.getState().cardLookups[id]?.card.title,
  calendar: (id) => titleIn(useCalendar.getState().events, id),
}

/** An id within an address belongs to the address. */
const WRITTEN_ID = new RegExp(`(?<![/=])${ENTITY_ID_PATTERN.source}`, 'g')

/** A message's text for where no chip can stand: people and work objects by name, as far as they are known. */
export const withReferenceNames = (text: string) =>
  mentionIdsToNames(text, useParticipants.getState().byId).replace(WRITTEN_ID, (id) => {
    const ref = entityRefOf(id)
    return (ref && TITLES[ref.type](id)?.trim()) || id
  })

/** Follows the names, and fetches those of documents, which messages refer to most. */
export function useReferenceNames(text: string): string {
  const documents = useDocuments()
  useAskOnce('documents', !documents.loaded && text.includes('doc_'), documents.load)
  const named = () => withReferenceNames(text)
  useParticipants(named)
  useBoards(named)
  return useCalendar(named)
}
