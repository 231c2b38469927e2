import type { Feature } from '../feature'
import { SECOND } from '../time'
import { runCalendar } from './clock'
import { calendarRoutes } from './events'
import { examples } from './examples'
import { tables } from './records'

export const calendar: Feature = {
  tables,
  routes: calendarRoutes,
  examples,
  start: (app) => app.timers.every(SECOND, () => app.store.write(() => runCalendar(app))),
}
