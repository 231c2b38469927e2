import type { Feature } from '../feature'
import { examples } from './examples'
import { contentRoutes } from './routes/content'
import { insightRoutes } from './routes/insight'
import { policyRoutes } from './routes/policies'
import { staffRoutes } from './routes/staff'

export const fleet: Feature = {
  routes: [...staffRoutes, ...contentRoutes, ...policyRoutes, ...insightRoutes],
  examples,
}
