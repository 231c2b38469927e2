import type { Feature } from '../feature'
import { examples } from './examples'
import { featureRoutes } from './features'
import { tables } from './records'
import { releaseRoutes } from './releases'

export const shipping: Feature = { tables, routes: [...featureRoutes, ...releaseRoutes], examples }
