import type { Feature } from '../feature'
import { blueprintRoutes } from './blueprints'
import { examples } from './examples'

export const templates: Feature = { routes: blueprintRoutes, examples }
