import { onRunEnded } from '../employees/runs'
import type { Feature } from '../feature'
import { SECOND } from '../time'
import { confirmByItself, followWork } from './call-handoffs'
import { conveneRoutes, nextTurn } from './convene'
import { examples } from './examples'
import { checkCalls, endOrphanedCalls } from './limits'
import { callRoutes } from './routes'
import { callSocket } from './socket'
import { writeSummary } from './summary'
import { voiceRoutes } from './voices'

export const live: Feature = {
  routes: [...callRoutes, ...voiceRoutes, ...conveneRoutes],
  socketRoutes: [callSocket],
  jobs: [writeSummary, confirmByItself, nextTurn],
  hooks: [onRunEnded.with(followWork)],
  examples,
  start(app) {
    app.timers.every(2 * SECOND, () => checkCalls(app))
    app.store.write(() => endOrphanedCalls(app))
  },
}
