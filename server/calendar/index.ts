import type { Feature } from '../feature'
import { SECOND } from '../time'
import { runCalendar } from './clock'
import { calendarRoutes } from './events'
import { tables } from './records'

export const calendar: Feature = {
  tables,
  routes: calendarRoutes,
  start: (app) => app.timers.every(SECOND, () => app.store.write(() => runCalendar(app))),
}
