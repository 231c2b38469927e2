import { useEffect } from 'react'
import { reloadMe } from '@/core/session/me'
import { useSession, useUserId } from '@/core/session/session'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { onEvent } from '@/core/transport/events'
import { useConnection, ws } from '@/core/transport/socket'
import { startPresence } from './presence'

const companyIds = () =>
  useSession
    .getState()
    .companies.map(({ id }) => id)
    .sort()
    .join()

async function readMemberships(): Promise<void> {
  const before = { ids: companyIds(), active: useSession.getState().activeCompanyId }
  await reloadMe()
  // A change of the active company has renewed the socket already.
  if (before.active === useSession.getState().activeCompanyId && before.ids !== companyIds()) void ws.reconnect()
}

let wanted = false
let running = false

/** A burst of events makes one request, and one more after it, so that the server's last word is read. */
async function refreshMembership(): Promise<void> {
  wanted = true
  if (running) return
  running = true
  while (wanted) {
    wanted = false
    await readMemberships().catch((error) => console.warn('[workspace] failed to refresh membership state', error))
  }
  running = false
}

/** Stands beside the signed-in application, so that it outlives a change of company. */
export function MembershipWatcher(): null {
  const userId = useUserId()
  useEffect(startPresence, [])

  useEffect(() => {
    if (!userId) return
    void ws.connect()
    return onEvent('workspace.membership', (event) => {
      if (!event.recipientUserIds.includes(userId)) return
      if (event.kind === 'workspace_deleted' || event.userId === userId) void refreshMembership()
      else if (event.kind === 'removed') {
        void useParticipants.getState().refresh()
        void useConversations.getState().reload()
      }
    })
  }, [userId])

  // No event is told again, and one may have been missed while the socket was down.
  useEffect(
    () => useConnection.subscribe(({ lost }, before) => before.lost && !lost && ws.isOpen() && refreshMembership()),
    [],
  )
  return null
}
