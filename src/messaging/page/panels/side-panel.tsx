import type { ReactNode } from 'react'
import { hasSlot, Slot } from '@/core/registry'
import { useApp } from '@/core/stores/app'
import { selectStoredMessages, useMessages } from '@/core/stores/messages'
import { useParticipants } from '@/core/stores/participants'
import { onDemand } from '@/ui/layers/on-demand'

const ThreadPanel = onDemand(async () => (await import('./thread-panel')).ThreadPanel)
const ParticipantInfoPanel = onDemand(async () => (await import('./participant-info-panel')).ParticipantInfoPanel)

const NARROW = '400px'
const WIDE = 'clamp(400px, 38vw, 600px)'

export interface SidePanel {
  width: string
  content: ReactNode
}

/** The panel that the person opened. One whose record is missing, or that no feature draws, counts as closed. */
export function useSidePanel(): SidePanel | null {
  const thread = useApp((app) => app.openThread)
  const infoId = useApp((app) => app.infoAgentId)
  const document = useApp((app) => app.openDocumentId !== null) && hasSlot('DocumentPeekAside')
  const board = useApp((app) => app.openBoardId !== null) && hasSlot('BoardPeekAside')
  const event = useApp((app) => app.openCalendarEventId !== null) && hasSlot('EventPeek')
  const hasRoot = useMessages(
    (state) => !!thread && !!selectStoredMessages(state, thread.convoId).findLast(({ id }) => id === thread.rootId),
  )
  const isKnown = useParticipants(({ byId }) => infoId !== null && infoId in byId)
  const { closeThreadView, closeAgentInfo } = useApp.getState()

  if (hasRoot) return { width: NARROW, content: <ThreadPanel onClose={closeThreadView} /> }
  if (document) return { width: WIDE, content: <Slot name="DocumentPeekAside" props={{}} /> }
  if (board) return { width: WIDE, content: <Slot name="BoardPeekAside" props={{}} /> }
  if (event) return { width: NARROW, content: <CalendarEventPeekAside /> }
  if (isKnown) return { width: NARROW, content: <ParticipantInfoPanel onClose={closeAgentInfo} /> }
  return null
}

function CalendarEventPeekAside() {
  const eventId = useApp((app) => app.openCalendarEventId)
  const { closeCalendarEventPeek: onClose, setView } = useApp.getState()
  function onOpenFull() {
    onClose()
    setView('calendar')
  }
  return eventId && <Slot name="EventPeek" props={{ eventId, onClose, onOpenFull }} />
}
