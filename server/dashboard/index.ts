import type { Feature } from '../feature'
import { dashboardRoutes } from './dashboard'

export const dashboard: Feature = {
  routes: dashboardRoutes,
}
