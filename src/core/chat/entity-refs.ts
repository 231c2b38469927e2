// The records that messages name. Digital employees sometimes shorten the ids that they write, so each hook
// completes its id from what is loaded and asks once for what is missing.
import { useBoards } from '../stores/boards'
import { useCalendar } from '../stores/calendar'
import { useDocuments } from '../stores/documents'
import { useAskOnce } from './ask-once'

/** The one id that is, or begins with, the written one; the written one when there are none or several. */
function resolveIdPrefix<Item>(id: string, items: readonly Item[], idOf: (item: Item) => string): string {
  const [first = id, ...others] = new Set(items.map(idOf).filter((each) => each.startsWith(id)))
  return others.length ? id : first
}

const resolveIn = (id: string, items: readonly { id: string }[]) => resolveIdPrefix(id, items, (item) => item.id)

const findIn = <Item extends { id: string }>(id: string, items: readonly Item[]) => items.find((item) => item.id === id)

export function useDocumentRef(written: string) {
  const { list, loaded, load } = useDocuments()
  const id = resolveIn(written, list)
  const record = findIn(id, list)
  const failed = useAskOnce('documents', !loaded, load)
  return { id, record, unavailable: !record && (loaded || failed) }
}

export function useBoardRef(written: string) {
  const list = useBoards((boards) => boards.list)
  const id = resolveIn(written, list)
  const record = useBoards(({ snapshots }) => snapshots[id]) ?? findIn(id, list)
  const unavailable = useAskOnce('boards', !record, useBoards.getState().loadList)
  return { id, record, unavailable }
}

export function useBoardSnapshot(id: string, wanted: boolean) {
  const record = useBoards(({ snapshots }) => snapshots[id])
  const load = () => useBoards.getState().loadBoard(id)
  const unavailable = useAskOnce(id, wanted && !record, load, () => id in useBoards.getState().snapshots)
  return { record, unavailable }
}

export function useCardRef(written: string) {
  const snapshots = useBoards((boards) => boards.snapshots)
  const id = resolveIn(
    written,
    Object.values(snapshots).flatMap(({ cards }) => cards),
  )
  const record = useBoards(({ cardLookups }) => cardLookups[id])
  const load = () => useBoards.getState().loadCard(id)
  const unavailable = useAskOnce(id, !record, load, () => id in useBoards.getState().cardLookups)
  return { id, record, unavailable }
}

export function useCalendarEventRef(written: string) {
  const { events, loaded, load, loadEvent } = useCalendar()
  const id = resolveIn(written, events)
  const record = findIn(id, events)
  const listFailed = useAskOnce('calendar', !loaded, load)
  const unavailable = useAskOnce(id, !record && (loaded || listFailed), () => loadEvent(id))
  return { id, record, unavailable }
}
