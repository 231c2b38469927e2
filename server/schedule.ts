import type { App } from './app'
import { resumeTurns } from './employees/turns'
import { closeExpiredPolls } from './messaging/polls'
import { SECOND } from './time'
import { runCalendar } from './work/calendar-clock'

/** What the server does without being asked. */
export function startSchedule(app: App): void {
  const owed = app.db.turns.all()
  app.timers.after(0, () => resumeTurns(app, owed))
  app.timers.every(30 * SECOND, () => app.presence.renew())
  app.timers.every(SECOND, () => app.store.write(() => closeExpiredPolls(app)))
  app.timers.every(SECOND, () => app.store.write(() => runCalendar(app)))
}
