import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { reportOutage } from './computers'
import { examples } from './examples'
import { offlineTodos } from './offline-todos'
import { computerRoutes } from './routes'
import { awaitReports, runtimeRoutes } from './runtime'
import { applyVmAdmin, resumeVmAdmins, vmAdminRoutes } from './vm-admin'

export const computers: Feature = {
  routes: [...computerRoutes, ...runtimeRoutes, ...vmAdminRoutes],
  jobs: [applyVmAdmin, reportOutage],
  examples,
  start(app) {
    awaitReports(app)
    resumeVmAdmins(app)
  },
  hooks: [todoSources.with(offlineTodos)],
}
