import { fieldsOf, stringArray } from '@/core/rules/values'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { blueprintOf } from './blueprints'

/** Of a channel's operations, those that the platform has opened for the employee: its tool, less what its template excludes. */
export function openOperations<Operation extends string>(
  app: App,
  { config, blueprint }: EmployeeRecord,
  channel: 'phone' | 'wechat',
  operations: readonly Operation[],
): Operation[] {
  const profile = fieldsOf(fieldsOf(blueprint && blueprintOf(app, blueprint)).toolProfile)
  const hasTool =
    [...(config.tools ?? []), ...stringArray(profile.tools)].includes(channel) &&
    !config.disabledTools?.includes(channel)
  const excluded = stringArray(fieldsOf(profile.capabilityExclusions)[channel])
  return hasTool && !excluded.includes('*') ? operations.filter((each) => !excluded.includes(each)) : []
}
