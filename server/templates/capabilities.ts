import type { App } from '../app'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'

/** Of a channel's operations, those that the platform has opened for the employee: its tool, less what its template excludes. */
export function openOperations<Operation extends string>(
  app: App,
  employee: EmployeeRecord,
  channel: 'phone' | 'wechat',
  operations: readonly Operation[],
): Operation[] {
  const { tools = [], disabledTools } = employee.config
  const profile = templateOf(app, employee)?.toolProfile
  const hasTool = [...tools, ...(profile?.tools ?? [])].includes(channel) && !disabledTools?.includes(channel)
  const excluded: string[] = profile?.capabilityExclusions?.[channel] ?? []
  return hasTool && !excluded.includes('*') ? operations.filter((each) => !excluded.includes(each)) : []
}
