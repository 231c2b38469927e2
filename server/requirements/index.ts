import type { Feature } from '../feature'
import { examples } from './examples'
import { materialRoutes } from './material-routes'
import { extract, transcribe } from './materials'
import { tables } from './records'
import { requirementRoutes } from './routes'

export const requirements: Feature = {
  tables,
  routes: [...requirementRoutes, ...materialRoutes],
  jobs: [transcribe, extract],
  examples,
}
