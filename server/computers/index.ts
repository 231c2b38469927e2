import type { Feature } from '../feature'
import { tables } from './records'
import { computerRoutes } from './routes'

export const computers: Feature = {
  tables,
  routes: computerRoutes,
}
