import type { Feature } from '../feature'
import { auditRoutes } from './audit-log'
import { conversationRoutes } from './conversations'

export const oversight: Feature = { routes: [...auditRoutes, ...conversationRoutes] }
