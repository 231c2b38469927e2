import type { Feature } from '../feature'
import { examples } from './examples'
import { tables } from './records'
import { uploadRoutes } from './uploads'

export const files: Feature = {
  tables,
  routes: uploadRoutes,
  examples,
}
