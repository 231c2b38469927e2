import { onComputerBack } from '../computers/computers'
import type { Feature } from '../feature'
import { examples } from './examples'
import { tables } from './records'
import { grantDiskAccess, install, resumeRollouts } from './rollout'
import { componentRoutes } from './routes'
import { updateSiteRoute } from './update-site'

export const components: Feature = {
  tables,
  routes: [...componentRoutes, updateSiteRoute],
  jobs: [install, grantDiskAccess],
  hooks: [onComputerBack.with(resumeRollouts)],
  examples,
}
