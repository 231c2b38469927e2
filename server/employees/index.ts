import type { Feature } from '../feature'
import { approvalEffect } from '../inbox/approvals'
import { onEmployeeMailed } from '../messaging/email'
import { onMessageSent } from '../messaging/messages'
import { employeeAccessRoutes, settleAccess } from './access'
import { tables } from './records'
import { staffRoutes } from './routes/staff'
import { endOrphanedRuns } from './runs'
import { askEmployees, dropSettledTurns, resumeTurns, wakeEmployee } from './turns'

export const employees: Feature = {
  tables,
  routes: [...employeeAccessRoutes, ...staffRoutes],
  hooks: [
    onMessageSent.with(askEmployees),
    onEmployeeMailed.with(wakeEmployee),
    approvalEffect('agent_use', settleAccess),
  ],
  repair: dropSettledTurns,
  start(app) {
    app.store.write(() => endOrphanedRuns(app))
    resumeTurns(app)
  },
}
