import { onOffboarding } from '../employees/staffing'
import type { Feature } from '../feature'
import { examples } from './examples'
import { endGrants } from './grants'
import { phoneRoutes } from './routes'

export const phone: Feature = { routes: phoneRoutes, hooks: [onOffboarding.with(endGrants)], examples }
