import type { Feature } from '../feature'
import { examples } from './examples'
import { featureRoutes } from './features'
import { releaseRoutes } from './releases'

export const shipping: Feature = { routes: [...featureRoutes, ...releaseRoutes], examples }
