import type { WebSocket } from 'ws'
import type { ServerMessage } from '@/core/api/live/call-wire'
import type { App } from '../app'
import { inMemory } from '../memory'
import type { Talk } from './talk'

/** A call while it runs. It outlives its sockets. */
export interface Line {
  socket: WebSocket | null
  /** When its client was last heard. */
  heardAt: number
  talk?: Talk
}

/** By the call's id. */
export const linesOf = inMemory(() => new Map<string, Line>())

export function tell(app: App, { id }: { id: string }, message: ServerMessage): void {
  app.store.afterSave(() => linesOf(app).get(id)?.socket?.send(JSON.stringify(message)))
}
