import type { Feature } from '../feature'
import { tables } from './records'
import { uploadRoutes } from './uploads'

export const files: Feature = {
  tables,
  routes: uploadRoutes,
}
