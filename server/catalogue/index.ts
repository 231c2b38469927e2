// What operators make employees from, and what they learn of their customers' needs.
import type { Feature } from '../feature'
import { batchRoutes } from './batches'
import { decompositionRoutes } from './decomposition-routes'
import { deliveredRoutes } from './delivered'
import { examples } from './examples'
import { grantRoutes } from './grants'
import { qualityRoute } from './quality'
import { publishRoute } from './skill-packs'
import { versionRoutes } from './versions'
import { voiceRoutes } from './voices'

export const catalogue: Feature = {
  routes: [
    ...versionRoutes,
    qualityRoute,
    ...grantRoutes,
    ...batchRoutes,
    publishRoute,
    ...voiceRoutes,
    ...deliveredRoutes,
    ...decompositionRoutes,
  ],
  examples,
}
