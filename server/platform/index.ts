import type { Feature } from '../feature'
import { auditLogRoutes } from './audit-log'
import { contractRoutes } from './contracts'
import { directoryRoutes } from './directory'
import { examples } from './examples'
import { membershipRoutes } from './membership'
import { routineRoutes } from './routines'
import { switchRoutes } from './switches'
import { testCleanupRoutes } from './test-cleanup'
import { userRoutes } from './users'

export const platform: Feature = {
  examples,
  routes: [
    ...userRoutes,
    ...directoryRoutes,
    ...contractRoutes,
    ...switchRoutes,
    ...membershipRoutes,
    ...routineRoutes,
    ...auditLogRoutes,
    ...testCleanupRoutes,
  ],
}
