import type { EventType, RealtimeEvent } from '../api/events'
import { getActiveCompanyId } from '../session/session'
import { ws } from './socket'

const concernsUs = ({ type, companyId }: RealtimeEvent) =>
  !companyId || companyId === getActiveCompanyId() || type === 'workspace.membership'

/**
 * Hears events of these types, and returns the way to stop. The socket carries the events of all the
 * person's companies: those of the others are dropped here, before any store sees them.
 */
export function onEvent<Type extends EventType>(
  types: Type | readonly Type[],
  handler: (event: RealtimeEvent<Type>) => void,
): () => void {
  const wanted = new Set<EventType>(typeof types === 'string' ? [types] : types)
  return ws.on((event) => {
    if (wanted.has(event.type) && concernsUs(event)) handler(event as RealtimeEvent<Type>)
  })
}
