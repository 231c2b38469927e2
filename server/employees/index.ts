import type { Feature } from '../feature'
import { approvalEffects } from '../inbox/approvals'
import { onEmployeeMailed } from '../messaging/email'
import { onMessageSent } from '../messaging/messages'
import { employeeAccessRoutes, settleAccess } from './access'
import { tables } from './records'
import { askEmployees, dropSettledTurns, resumeTurns, wakeEmployee } from './turns'

export const employees: Feature = {
  tables,
  routes: employeeAccessRoutes,
  hooks: [
    onMessageSent.with(askEmployees),
    onEmployeeMailed.with(wakeEmployee),
    approvalEffects.with({ kind: 'agent_use', run: settleAccess }),
  ],
  repair: dropSettledTurns,
  start: resumeTurns,
}
