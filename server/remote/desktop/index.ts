import type { Feature } from '../../feature'
import { SECOND } from '../../time'
import { endLapsedControl, onControlChanged } from './control'
import { closeDisplays } from './displays'
import { examples } from './examples'
import { pictureRoutes } from './pictures'
import { routes } from './routes'
import { relay, turnOthersToView } from './service'
import { targetRoutes } from './targets'

export const remoteDesktop: Feature = {
  examples,
  routes: [...routes, ...targetRoutes, ...pictureRoutes],
  socketRoutes: [relay.route],
  hooks: [onControlChanged.with(turnOthersToView)],
  start: (app) => app.timers.every(SECOND, () => endLapsedControl(app)),
  stop: closeDisplays,
}
