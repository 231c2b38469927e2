import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { offlineTodos } from './offline-todos'
import { tables } from './records'
import { computerRoutes } from './routes'

export const computers: Feature = {
  tables,
  routes: computerRoutes,
  hooks: [todoSources.with(offlineTodos)],
}
