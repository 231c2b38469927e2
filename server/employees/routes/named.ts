import { requireUsable } from '../../company/access'
import { conflict } from '../../http/refusal'
import { type Call, recordOf } from '../../http/route'
import type { EmployeeRecord } from '../records'

export const namedEmployee = (call: Call) => recordOf(call, call.db.employees, 'Employee')

/** One that has left can be read about, but not changed. */
export function workingEmployee(call: Call): EmployeeRecord {
  const employee = namedEmployee(call)
  if (employee.departedAt) throw conflict('This employee has left', 'employee_departed')
  return employee
}

export function usableEmployee(call: Call): EmployeeRecord {
  const employee = namedEmployee(call)
  requireUsable(call, employee.id)
  return employee
}
