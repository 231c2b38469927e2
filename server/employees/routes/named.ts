import { requireUsable } from '../../company/access'
import { requireWorking } from '../../company/participants'
import { type Call, recordOf } from '../../http/route'
import type { EmployeeRecord } from '../records'

export const namedEmployee = (call: Call) => recordOf(call, call.db.employees, 'Employee')
export const workingEmployee = (call: Call) => requireWorking(namedEmployee(call))

export function usableEmployee(call: Call): EmployeeRecord {
  const employee = namedEmployee(call)
  requireUsable(call, employee.id)
  return employee
}
