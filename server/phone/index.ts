import type { Feature } from '../feature'
import { examples } from './examples'
import { tables } from './records'
import { phoneRoutes } from './routes'

export const phone: Feature = { tables, routes: phoneRoutes, examples }
