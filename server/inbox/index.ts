import type { Feature } from '../feature'
import { MINUTE } from '../time'
import { approvalCardRoutes } from './approval-cards'
import { expireApprovals } from './approvals'
import { approvalRoutes } from './decisions'
import { examples } from './examples'
import { approvalTodos, todoRoutes, todoSources } from './todo'

export const inbox: Feature = {
  routes: [...approvalRoutes, ...approvalCardRoutes, ...todoRoutes],
  hooks: [todoSources.with(approvalTodos)],
  examples,
  start: (app) => app.timers.every(MINUTE, () => app.store.write(() => expireApprovals(app))),
}
