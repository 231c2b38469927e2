import type { PlatformComputer } from '@/core/api/platform/fleet'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { lastSeenOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { migrationSupportOf } from '../employees/self-serve'

export const computerName = ({ id, name }: ComputerRecord) => name || id

export function toPlatformComputer(app: App, computer: ComputerRecord): PlatformComputer {
  const { id, kind, os, status, revokedAt, boundaryAcceptedAt, daemonVersion, runtimeTarget, engines, placement } =
    computer
  const host = app.db.computers.get(placement?.hostComputerId)
  return {
    id,
    name: computerName(computer),
    kind,
    status,
    revokedAt,
    boundaryAcceptedAt,
    daemonVersion,
    lastSeenAt: lastSeenOf(computer),
    runtimeTargetVersion: runtimeTarget?.runtimeVersion,
    availableEngines: engines.map((engine) => engine.id),
    // Here a runtime package has the number of the daemon that it carries.
    detectedEngines: engines.map((engine) =>
      engine.id === MANAGED_ENGINE ? { runtimeVersion: daemonVersion, ...engine } : engine,
    ),
    migration: migrationSupportOf(computer),
    placement: {
      ...placement,
      vmOs: placement?.role === 'vm_guest' ? (os === 'darwin' ? 'macos' : 'linux') : undefined,
      multiSlot: engines.some(({ desktopMode }) => desktopMode === 'multi_slot'),
      hostComputerName: host && computerName(host),
      exclusiveAgentName: placement?.exclusiveAgentId && nameOf(app, placement.exclusiveAgentId),
      activeEmployeeCount: staffOn(app, computer).length,
    },
  }
}
