// Digital employees sometimes shorten the ids that they write. Each hook asks for its list once, and keeps
// quiet when that fails: the chip then shows the id as it was written.
import { useEffect } from 'react'
import { useBoards } from '../stores/boards'
import { useCalendar } from '../stores/calendar'
import { useDocuments } from '../stores/documents'

/** The one id that is, or begins with, the written one; the written one when there are none or several. */
export function resolveIdPrefix<Item>(id: string, items: readonly Item[], idOf: (item: Item) => string): string {
  const [first = id, ...others] = new Set(items.map(idOf).filter((each) => each.startsWith(id)))
  return others.length ? id : first
}

const resolveIn = (id: string, items: readonly { id: string }[]) => resolveIdPrefix(id, items, (item) => item.id)

const ignore = () => {}

export function useDocumentRef(id: string): string {
  useEffect(() => void useDocuments.getState().load().catch(ignore), [])
  return useDocuments(({ list }) => resolveIn(id, list))
}

export function useCalendarEventRef(id: string): string {
  useEffect(() => void useCalendar.getState().load().catch(ignore), [])
  return useCalendar(({ events }) => resolveIn(id, events))
}

export function useBoardRef(id: string): string {
  useEffect(() => {
    const { list, loadingList, loadList } = useBoards.getState()
    if (!list.length && !loadingList) loadList().catch(ignore)
  }, [])
  return useBoards(({ list }) => resolveIn(id, list))
}

export const useCardRef = (id: string) =>
  useBoards(({ snapshots }) =>
    resolveIn(
      id,
      Object.values(snapshots).flatMap((snapshot) => snapshot.cards),
    ),
  )
