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

/** More than any line shows. A message may be a hundred times as long, and is read again whenever a name may have changed. */
const LINE_SOURCE_CHARS = 1000

/** The beginning of a text. Follows the names, and fetches those of documents, which messages refer to most. */
export function useReferenceNames(text: string): string {
  const beginning = text.slice(0, LINE_SOURCE_CHARS)
  const loaded = useDocuments((documents) => documents.loaded)
  useAskOnce('documents', !loaded && beginning.includes('doc_'), useDocuments.getState().load)
  const named = () => withReferenceNames(beginning)
  useDocuments(named)
  useParticipants(named)
  useBoards(named)
  return useCalendar(named)
}
