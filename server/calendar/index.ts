import type { Feature } from '../feature'
import { SECOND } from '../time'
import { runCalendar } from './clock'
import { calendarRoutes } from './events'
import { examples } from './examples'

export const calendar: Feature = {
  routes: calendarRoutes,
  examples,
  start: (app) => app.timers.every(SECOND, () => app.store.write(() => runCalendar(app))),
}
