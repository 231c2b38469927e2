import { onDeparture } from '../company/roster'
import type { Feature } from '../feature'
import { SECOND } from '../time'
import { conversationRoutes } from './conversations'
import { emailRoutes } from './email'
import { groupRoutes, leaveAllGroups } from './groups'
import { messageRoutes } from './messages'
import { closeExpiredPolls, pollRoutes } from './polls'
import { reorderMessages } from './post'
import { previewRoutes } from './previews'
import { privateThreadRoutes } from './private-threads'
import { pushRoutes } from './push'
import { searchRoutes } from './search'

export const messaging: Feature = {
  routes: [
    ...conversationRoutes,
    ...messageRoutes,
    ...pollRoutes,
    ...groupRoutes,
    ...emailRoutes,
    ...searchRoutes,
    ...previewRoutes,
    ...privateThreadRoutes,
    ...pushRoutes,
  ],
  hooks: [onDeparture.with(leaveAllGroups)],
  repair: reorderMessages,
  start: (app) => app.timers.every(SECOND, () => app.store.write(() => closeExpiredPolls(app))),
}
