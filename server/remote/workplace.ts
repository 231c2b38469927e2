import type { App } from '../app'
import { type Access, accessTo } from '../company/access'
import type { MemberRecord } from '../company/records'
import { computerOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import type { EmployeeRecord } from '../employees/records'
import { isManager } from '../http/membership'
import { forbidden, found, unavailable } from '../http/refusal'
import type { Call } from '../http/route'

export type DesktopRight = NonNullable<Access['desktop']>

/** An employee's share of a computer: its desktop, terminals and files. */
export interface Workplace {
  /** The same for everybody who opens it. */
  key: string
  computer: ComputerRecord
  /** Nobody works on a spare computer. */
  employee: EmployeeRecord | undefined
}

/** Without an employee's id it is that of the first who works on the computer. */
export function findWorkplace(app: App, companyId: string, computerId: string, agentId?: string | null) {
  const computer = computerOf(app, companyId, computerId)
  const employee = computer && staffOn(app, computer).find(({ id }) => id === (agentId || id))
  if (!computer || (agentId && !employee)) return undefined
  return { key: `${computer.id}:${employee?.id ?? ''}`, computer, employee } satisfies Workplace
}

export function rightAt(
  app: App,
  member: MemberRecord,
  { employee }: Pick<Workplace, 'employee'>,
): DesktopRight | null {
  if (employee) return accessTo(app, member, employee).desktop
  return isManager(member) ? { mode: 'admin', appId: null } : null
}

/** The one that the address's `:id` and the request's `agentId` name, whatever the caller's right. */
export const namedWorkplace = (call: Call, agentId: string | null | undefined = call.query('agentId')): Workplace =>
  found(findWorkplace(call, call.company.id, call.param('id'), agentId), 'Computer')

/** The same, for a caller who may at least watch it. */
export function workplaceOf(call: Call, agentId?: string | null): Workplace & { right: DesktopRight } {
  const workplace = namedWorkplace(call, agentId)
  const right = rightAt(call, call.member, workplace)
  if (!right) throw forbidden('forbidden')
  return { ...workplace, right }
}

/** Terminal and files reach everything on the computer, so a right to one application doesn't cover them. */
export const mayOperate = (right: DesktopRight | null) => right !== null && right.mode !== 'view' && !right.appId

export function requireOnline({ computer }: Workplace): void {
  if (computer.status === 'offline') throw unavailable('员工电脑当前离线')
}
