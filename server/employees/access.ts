import type { PrivateDmNotice } from '@/core/api/chat/groups'
import type { UsableAgents } from '@/core/api/company/participants'
import type { AgentAccessView } from '@/core/api/employees/agent-access'
import { accessTo, grantAccess, mayUse } from '../company/access'
import { departmentsHeadedBy } from '../company/departments'
import { flagsOf } from '../company/flags'
import { employeesOf } from '../company/participants'
import { isManager, memberOf, requireManager } from '../http/membership'
import { conflict, forbidden } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { newId } from '../ids'
import { announceApprovals, isPending } from '../inbox/approvals'
import type { ApprovalRecord } from '../inbox/records'
import { myConversation } from '../messaging/access'
import { directChat, postMessage } from '../messaging/post'
import { partnerIn } from '../messaging/views'
import { DAY, fromNow, now } from '../time'
import { playbookOf } from './playbook'
import type { EmployeeRecord } from './records'

const namedEmployee = (call: Call) => recordOf(call, call.db.employees, 'Employee')

function toAccessView(call: Call, employee: EmployeeRecord): AgentAccessView {
  const { db, member, user } = call
  const { id, name, companyId, takesRequests, departedAt } = employee
  const { use, manage } = accessTo(call, member, employee)
  const department = db.departments.get(employee.departmentId)
  const pending = db.approvals
    .by('company', companyId)
    .find((each) => each.kind === 'agent_use' && each.agentId === id && each.requesterId === user.id && isPending(each))
  return {
    enforced: true,
    usable: use,
    canRequest: !use && takesRequests && !departedAt,
    canManage: manage,
    pending: pending ? { expiresAt: pending.expiresAt } : null,
    agent: { id, name, department: department ? { id: department.id, name: department.name } : null },
  }
}

/** The message matters: the gate in the chat asks again only when the last message changes. */
export function settleAccess(
  call: Call,
  { id, companyId, agentId, requesterId, deciderId, status }: ApprovalRecord,
): void {
  const employee = call.db.employees.get(agentId)
  const granted = status === 'approved'
  if (granted && employee && memberOf(call, companyId, requesterId)) {
    grantAccess(call, employee, { type: 'user', id: requesterId }, { approvalId: id, grantedBy: deciderId })
  }
  const body = playbookOf(call, companyId)[granted ? 'accessGranted' : 'accessRefused']
  postMessage(call, directChat(call, companyId, requesterId, agentId), { authorId: agentId, body })
}

export const employeeAccessRoutes = [
  inCompany('GET /kovra/usable-agents', (call): UsableAgents => {
    const outOfScope = employeesOf(call, call.company.id).filter((employee) => !mayUse(call, call.member, employee))
    const headOf = departmentsHeadedBy(call, call.member).map(({ id }) => id)
    return {
      outOfScope: outOfScope.map(({ id }) => id),
      headOf,
      canReadBudgets: isManager(call.member) || headOf.length > 0,
    }
  }),

  inCompany('GET /kovra/agent-access/:id', (call) => toAccessView(call, namedEmployee(call))),

  inCompany('POST /kovra/agent-access/:id/requests', (call) => {
    const employee = namedEmployee(call)
    const { pending, canRequest } = toAccessView(call, employee)
    if (pending) throw conflict('A request is already waiting', 'approval_pending')
    if (!canRequest) throw forbidden('Access to this employee cannot be requested')
    call.db.approvals.put({
      id: newId('approval-'),
      companyId: employee.companyId,
      kind: 'agent_use',
      status: 'pending',
      summary: call.body.optionalText('reason', 500) ?? '',
      requesterId: call.user.id,
      agentId: employee.id,
      createdAt: now(),
      expiresAt: fromNow(7 * DAY),
      deciderId: null,
      decidedAt: null,
      decisionNote: null,
    })
    announceApprovals(call)
  }),

  inCompany('GET /kovra/conversations/:id/private-dm', (call): PrivateDmNotice => {
    const conversation = myConversation(call)
    const { kovra_private_dm_memory: remembers, kovra_private_dm_sessions: splits } = flagsOf(call, call.company.id)
    const withEmployee = conversation.kind === 'direct' && call.db.employees.get(partnerIn(conversation, call.user.id))
    const show = Boolean(withEmployee && remembers)
    return { show, split: show && splits }
  }),

  // Scripts carry nothing from one answer to the next, so every session is a new one already.
  inCompany('POST /kovra/agents/:id/new-session', (call) => {
    requireManager(call.member)
    namedEmployee(call)
  }),
]
