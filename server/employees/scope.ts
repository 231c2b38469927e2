import { isManager } from '../company/membership'
import { isParticipant } from '../company/participants'
import { forbidden, invalid } from '../http/refusal'
import type { Call } from '../http/route'
import type { EmployeeRecord, MemberRecord } from '../store/records'

export const mayUse = (member: MemberRecord, { scope }: EmployeeRecord) =>
  !scope || isManager(member) || scope.userIds.includes(member.userId)

/** Someone whom the caller may write to, or bring into a group. */
export function requireAddressable(call: Call, participantId: string): void {
  if (!isParticipant(call, call.company.id, participantId)) throw invalid(`${participantId} is not in this company`)
  const employee = call.db.employees.get(participantId)
  if (employee && !mayUse(call.member, employee))
    throw forbidden('This employee is outside your scope', 'org_scope_denied')
}
