import { onContextChange } from '../session/session'
import { createStore } from '../store'
import { useApp } from '../stores/app'
import { useWhispers } from '../stores/whispers'
import { rememberPlace } from './place'

/** The private thread that is open, on the desktop and on the phone. */
export const useOpenWhisper = createStore<{ threadId: string | null; select(threadId: string | null): void }>(
  (set) => ({
    threadId: null,
    select: (threadId) => set({ threadId }),
  }),
)

onContextChange(() => useOpenWhisper.setState({ threadId: null }))

/** The smallest thread that both are in. */
const threadOf = (pair: readonly string[]) =>
  useWhispers
    .getState()
    .list.filter(({ members }) => pair.every((id) => members.includes(id)))
    .sort((a, b) => a.members.length - b.members.length)[0]

/** Without a thread of theirs, it opens the list of all. */
export async function openWhisperBetween(pair: readonly string[]): Promise<void> {
  const isSamePlace = rememberPlace()
  if (!threadOf(pair)) await useWhispers.getState().refreshList()
  if (!isSamePlace()) return
  useOpenWhisper.getState().select(threadOf(pair)?.id ?? null)
  useApp.getState().setView('whispers')
}
