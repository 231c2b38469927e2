import type { Feature } from '../feature'
import { approvalRoutes } from './approvals'
import { tables } from './records'

export const inbox: Feature = {
  tables,
  routes: approvalRoutes,
}
