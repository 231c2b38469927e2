import { onDeparture } from '../company/roster'
import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { MINUTE } from '../time'
import { examples } from './examples'
import { handoffRoutes } from './handoff-routes'
import { expireHandoffs, handoffTodos, withdrawHandoffsTo } from './handoffs'
import { tables } from './records'

export const connections: Feature = {
  tables,
  routes: handoffRoutes,
  hooks: [todoSources.with(handoffTodos), onDeparture.with(withdrawHandoffsTo)],
  examples,
  start: (app) => app.timers.every(MINUTE, () => app.store.write(() => expireHandoffs(app))),
}
