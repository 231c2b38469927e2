// Employees and computers as operators see them.
import type { AttentionRecord } from '@/core/api/platform/companies'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { App } from '../app'
import { computersOf, staffOn, toApiComputer } from '../computers/computers'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { computerName } from './computer-views'
import { settingsOf } from './employee-settings'

export function toPlatformEmployee(app: App, employee: EmployeeRecord): PlatformEmployee {
  const { id, name, departedAt, managedBy, blueprint, config } = employee
  return {
    id,
    name,
    departedAt,
    managedBy,
    selfServe: config.selfServe,
    blueprintId: blueprint?.id,
    blueprintVersion: blueprint?.version,
    blueprintName: templateOf(app, employee)?.name,
    providerProfile: config.providerProfile ?? null,
    computerId: config.computerId,
    ...settingsOf(app, employee),
  }
}

/** An offline computer can't update, and has an alert of its own. */
export function attentionOf(app: App, companyId: string): AttentionRecord[] {
  return computersOf(app, companyId).flatMap((computer) => {
    const { id, status, daemonVersion, runtimeTarget, pairedAt, staffStoppedSince } = computer
    const { daemon_outdated, latest_daemon_version } = toApiComputer(computer)
    if (status === 'offline') return []
    const about = {
      computerId: id,
      name: computerName(computer),
      employees: staffOn(app, computer).length,
      reported: daemonVersion,
      expected: latest_daemon_version ?? null,
    }
    return [
      staffStoppedSince && about.employees > 0
        ? ({ kind: 'employees_offline', since: staffStoppedSince, ...about } as const)
        : [],
      daemon_outdated ? ({ kind: 'runtime_behind', since: runtimeTarget?.setAt ?? pairedAt, ...about } as const) : [],
    ].flat()
  })
}
