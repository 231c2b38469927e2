// Employees and computers as operators see them.
import type { AttentionRecord } from '@/core/api/platform/companies'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import { computersOf, toApiComputer } from '../computers/computers'
import type { EmployeeRecord } from '../employees/records'
import { blueprintOf } from '../templates/blueprints'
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
    blueprintName: blueprint ? blueprintOf(app, blueprint)?.name : undefined,
    providerProfile: config.providerProfile ?? null,
    computerId: config.computerId,
    ...settingsOf(app, employee),
  }
}

/** An offline computer can't update, and has an alert of its own. */
export function attentionOf(app: App, companyId: string): AttentionRecord[] {
  return computersOf(app, companyId).flatMap((computer) => {
    const { id, name, status, daemonVersion, runtimeTarget, pairedAt } = computer
    const { daemon_outdated, latest_daemon_version } = toApiComputer(computer)
    if (status === 'offline' || !daemon_outdated) return []
    const employees = employeesOf(app, companyId).filter(({ config }) => config.computerId === id).length
    const versions = { reported: daemonVersion, expected: latest_daemon_version ?? null }
    return [
      {
        kind: 'runtime_behind',
        computerId: id,
        name: name || id,
        employees,
        since: runtimeTarget?.setAt ?? pairedAt,
        ...versions,
      },
    ]
  })
}
