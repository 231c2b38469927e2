import type { Feature } from '../feature'
import { blueprintRoutes } from './blueprints'
import { examples } from './examples'
import { tables } from './records'

export const templates: Feature = { tables, routes: blueprintRoutes, examples }
