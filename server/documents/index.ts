import type { Feature } from '../feature'
import { frameHandlers } from '../realtime/event-socket'
import { documentRoutes, relayMention } from './documents'
import { tables } from './records'

export const documents: Feature = {
  tables,
  routes: documentRoutes,
  hooks: [
    frameHandlers.with({
      type: 'doc.mention.notify',
      handle: (app, { userId }, frame) => relayMention(app, userId, frame),
    }),
  ],
}
