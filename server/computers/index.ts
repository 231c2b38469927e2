import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { offlineTodos } from './offline-todos'
import { tables } from './records'
import { computerRoutes } from './routes'
import { awaitReports, runtimeRoutes } from './runtime'

export const computers: Feature = {
  tables,
  routes: [...computerRoutes, ...runtimeRoutes],
  start: awaitReports,
  hooks: [todoSources.with(offlineTodos)],
}
