import { onFlagSwitched } from '../company/flags'
import { onComputerBack } from '../computers/computers'
import type { Feature } from '../feature'
import { examples } from './examples'
import { followUpdatesFlag, grantDiskAccess, install, resumeRollouts } from './rollout'
import { componentRoutes } from './routes'
import { updateSiteRoute } from './update-site'

export const components: Feature = {
  routes: [...componentRoutes, updateSiteRoute],
  jobs: [install, grantDiskAccess],
  hooks: [onComputerBack.with(resumeRollouts), onFlagSwitched.with(followUpdatesFlag)],
  examples,
}
