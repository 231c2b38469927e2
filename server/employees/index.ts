import type { Feature } from '../feature'
import { approvalEffect, onApprovalEnded } from '../inbox/approvals'
import { onEmployeeMailed } from '../messaging/email'
import { onMessageSent } from '../messaging/messages'
import { employeeAccessRoutes, settleAccess } from './access'
import { onTurnEnded } from './performance'
import { tables } from './records'
import { staffRoutes } from './routes/staff'
import { endOrphanedRuns } from './runs'
import { carryOut, holdTurn, releaseTurns, settleStep, toolApprovalScript } from './sign-offs'
import { askEmployees, chatScripts, dropSettledTurns, resumeTurns, wakeEmployee } from './turns'

export const employees: Feature = {
  tables,
  routes: [...employeeAccessRoutes, ...staffRoutes],
  jobs: [carryOut],
  hooks: [
    onMessageSent.with(askEmployees),
    onEmployeeMailed.with(wakeEmployee),
    approvalEffect('agent_use', settleAccess),
    approvalEffect('budget', releaseTurns),
    onApprovalEnded.with(settleStep),
    onTurnEnded.with(holdTurn),
    chatScripts.with(toolApprovalScript),
  ],
  repair: dropSettledTurns,
  start(app) {
    app.store.write(() => endOrphanedRuns(app))
    resumeTurns(app)
  },
}
