import type { Feature } from '../feature'
import { boardRoutes } from './boards'
import { projectRoutes } from './projects'
import { tables } from './records'

export const work: Feature = {
  tables,
  routes: [...boardRoutes, ...projectRoutes],
}
