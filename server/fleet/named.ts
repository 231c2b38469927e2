import type { App } from '../app'
import { audit } from '../company/audit'
import { requireWorking } from '../company/participants'
import type { EmployeePolicies, EmployeeRecord } from '../employees/records'
import { conflict, found } from '../http/refusal'
import type { OpenCall } from '../http/route'
import { everyoneIn } from '../realtime/hub'

/** The employee that an operator's address names, in the company that it names, if any. */
export function employeeAt(call: OpenCall): EmployeeRecord {
  const employee = call.db.employees.get(call.param('id'))
  const companyId = call.param('companyId')
  return found((!companyId || employee?.companyId === companyId) && employee, 'Employee')
}

export function requireDelivered(employee: EmployeeRecord): EmployeeRecord {
  if (employee.managedBy !== 'platform') throw conflict('这名员工由客户自建，平台不管理。', 'customer_managed')
  return employee
}

export const workingEmployeeAt = (call: OpenCall) => requireWorking(employeeAt(call))
export const managedEmployeeAt = (call: OpenCall) => requireDelivered(workingEmployeeAt(call))

/** Writes the audit entry, and has the company's windows read the employee again. */
export function recordChange(app: App, employee: EmployeeRecord, kind: string, detail?: object): void {
  const { id, companyId, name } = employee
  audit(app, { kind, companyId, objectId: id, detail: { agentId: id, name, ...detail } })
  app.hub.emit(everyoneIn(employee), { type: 'participants.roster_changed' })
}

export const setPolicies = ({ db }: App, employee: EmployeeRecord, policies: EmployeePolicies) =>
  db.employees.update(employee, { policies: { ...employee.policies, ...policies } })
