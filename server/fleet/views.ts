// Employees and computers as operators see them.
import type { AttentionRecord } from '@/core/api/platform/companies'
import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import { computersOf, toApiComputer } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import type { EmployeeRecord } from '../employees/records'
import { blueprintOf } from '../templates/blueprints'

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
  }
}

export function toPlatformComputer({
  id,
  name,
  kind,
  status,
  revokedAt,
  engines,
  placement,
}: ComputerRecord): PlatformComputer {
  return {
    id,
    name: name || id,
    kind,
    status,
    revokedAt,
    availableEngines: engines.map((engine) => engine.id),
    placement: placement ?? undefined,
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
