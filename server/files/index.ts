import type { Feature } from '../feature'
import { examples } from './examples'
import { uploadRoutes } from './uploads'

export const files: Feature = {
  routes: uploadRoutes,
  examples,
}
