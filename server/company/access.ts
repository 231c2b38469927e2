import type { EmployeeRecord } from '../employees/records'
import { isManager } from '../http/membership'
import { forbidden, invalid } from '../http/refusal'
import type { Call } from '../http/route'
import { isParticipant } from './participants'
import type { MemberRecord } from './records'

export const mayUse = (member: MemberRecord, { scope }: EmployeeRecord) =>
  !scope || isManager(member) || scope.userIds.includes(member.userId)

export function requireUsable({ db, member }: Call, participantId: string): void {
  const employee = db.employees.get(participantId)
  if (employee && !mayUse(member, employee)) throw forbidden('This employee is outside your scope', 'org_scope_denied')
}

/** Someone whom the caller may write to, or bring into a group. */
export function requireAddressable(call: Call, participantId: string): void {
  if (!isParticipant(call, call.company.id, participantId)) throw invalid(`${participantId} is not in this company`)
  requireUsable(call, participantId)
}
