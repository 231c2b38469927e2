import type { App } from '../app'
import { employeeOf } from '../company/participants'
import { found } from '../http/refusal'
import type { ApprovalOf } from '../inbox/records'
import { now } from '../time'
import { startMigration } from './migrations'
import { hireSelfServe, moveSelfServe, moveTarget } from './self-serve'

/** A refusal, for want of a seat say, refuses the decision with it. */
export function carryOutHire(app: App, approval: ApprovalOf<'agent_hire'>): void {
  const { status, subject, companyId, deciderId } = approval
  if (status !== 'approved' || !deciderId) return
  const company = found(app.db.companies.get(companyId), 'Company')
  const { id } = hireSelfServe(app, company, subject.offer, subject.computerId, {
    source: 'steward',
    approvedBy: deciderId,
    actorId: deciderId,
  })
  app.db.approvals.put({ ...approval, subject: { ...subject, hiredId: id }, usedAt: now() })
}

export function carryOutMove(app: App, approval: ApprovalOf<'agent_move'>): void {
  const { status, subject, companyId, agentId, deciderId } = approval
  if (status !== 'approved' || !deciderId) return
  const employee = found(employeeOf(app, companyId, agentId), 'Employee')
  if (subject.migrate)
    startMigration(app, employee, moveTarget(app, employee, subject.toId), { entry: 'steward', requestedBy: deciderId })
  else moveSelfServe(app, employee, subject.toId, { source: 'steward', approvedBy: deciderId, actorId: deciderId })
  app.db.approvals.update(approval, { usedAt: now() })
}
