import type { Feature } from '../feature'
import { SECOND } from '../time'
import { eventSocket, frameHandlers, onDisconnect } from './event-socket'

export const realtime: Feature = {
  socketRoutes: [eventSocket],
  hooks: [
    frameHandlers.with({
      type: 'presence',
      handle: ({ presence }, connection, frame) => presence.report(connection, frame.flag('foreground')),
    }),
    onDisconnect.with(({ presence }, connection) => presence.report(connection, false)),
  ],
  start: ({ timers, presence }) => timers.every(30 * SECOND, () => presence.renew()),
}
