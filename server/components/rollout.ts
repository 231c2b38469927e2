// What each computer is sent, and the stand-in for the daemon that installs it.
import type { ComponentComputer, ComponentDelivery, PreflightCheck } from '@/core/api/platform/components'
import {
  acceptedClients,
  awaitsDiskAccess,
  compareVersions,
  isCompatibleCombination,
  runsOn,
} from '@/core/rules/platform/components'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import type { ComputerRecord } from '../computers/records'
import { computerName } from '../fleet/computer-views'
import { found } from '../http/refusal'
import { pairId } from '../ids'
import { job, later } from '../jobs'
import { now, SECOND } from '../time'
import type { InstallationRecord, ReleaseRecord } from './records'

const STEP_MS = 2 * SECOND
const STEPS = ['downloading', 'verifying', 'installing', 'self_check']

export const releasesOf = ({ db }: App, component: string) =>
  db.componentReleases.by('component', component).toSorted((a, b) => compareVersions(b.version, a.version))

export const installationsOf = ({ db }: App, component: string) =>
  db.installations.by('component', component).filter(({ computerId }) => !db.computers.get(computerId)?.revokedAt)

const computerOf = ({ db }: App, { computerId }: InstallationRecord) => found(db.computers.get(computerId), 'Computer')

export const fits = (app: App, release: ReleaseRecord, installation: InstallationRecord) =>
  runsOn(release, { platform: computerOf(app, installation).os, arch: installation.arch })

/** Why the computer can't have this build. A trial without any accepted combination may be tried anywhere. */
function obstaclesOf(app: App, release: ReleaseRecord, installation: InstallationRecord): string[] {
  const accepted = acceptedClients(app.db.compatRows.by('component', release.component), release)
  const { clientVersion } = installation
  const isOpenTrial = release.status !== 'stable' && accepted.length === 0
  return [
    release.status === 'withdrawn' && 'release_withdrawn',
    !isOpenTrial && clientVersion !== null && !accepted.includes(clientVersion) && 'client_incompatible',
    compareVersions(computerOf(app, installation).daemonVersion, release.minDaemonVersion) < 0 &&
      'host_protocol_too_old',
  ].filter((reason) => reason !== false)
}

/** A withdrawn target gives way to the highest stable version below it. `withdrawing` is taken as withdrawn already. */
export function deliveryTo(
  app: App,
  installation: InstallationRecord,
  withdrawing?: ReleaseRecord,
): ComponentDelivery | undefined {
  const { target, companyId, component } = installation
  if (!target) return undefined
  if (!flagsOf(app, companyId).kovra_component_updates) return { action: 'updates_off', version: null }
  const builds = releasesOf(app, component).filter(
    (each) => each.status !== 'withdrawn' && each.id !== withdrawing?.id && fits(app, each, installation),
  )
  const isFallback = (each: ReleaseRecord) =>
    each.status === 'stable' &&
    compareVersions(each.version, target.version) < 0 &&
    obstaclesOf(app, each, installation).length === 0
  const build = builds.find(({ version }) => version === target.version) ?? builds.find(isFallback)
  return build ? { action: 'install', version: build.version } : { action: 'disable', version: null }
}

export function toComponentComputer(app: App, installation: InstallationRecord): ComponentComputer {
  const { id, component, previousVersion, target, ...reported } = installation
  const computer = computerOf(app, installation)
  const state = { ...reported, platform: reported.reportedAt ? computer.os : null }
  return {
    ...state,
    computerName: computerName(computer),
    companyName: app.db.companies.get(computer.companyId)?.name ?? '',
    targetVersion: target?.version ?? null,
    targetSetAt: target?.setAt ?? null,
    targetNote: target?.note ?? null,
    delivery: deliveryTo(app, installation),
    compatible: isCompatibleCombination(state, app.db.compatRows.by('component', component)),
  }
}

export function preflight(app: App, component: string, version: string, computerId: string): PreflightCheck {
  const refuse = (...reasons: string[]): PreflightCheck => ({ computerId, verdict: 'refuse', reasons })
  const computer = app.db.computers.get(computerId)
  const installation = app.db.installations.get(pairId(computerId, component))
  const builds = releasesOf(app, component).filter((each) => each.version === version)
  if (!computer) return refuse('computer_not_found')
  if (computer.revokedAt) return refuse('computer_revoked')
  if (!installation?.reportedAt) return refuse('not_reported')
  const build = builds.find((each) => fits(app, each, installation))
  if (!build) return refuse(builds.length > 0 ? 'no_build_for_platform' : 'release_not_found')
  const obstacles = obstaclesOf(app, build, installation)
  if (obstacles.length > 0) return refuse(...obstacles)
  const reasons = [
    build.status === 'trial' && 'trial_release',
    !flagsOf(app, computer.companyId).kovra_component_updates && 'updates_off',
    computer.status === 'offline' && 'offline',
  ].filter((reason) => reason !== false)
  return { computerId, verdict: reasons.length > 0 ? 'warn' : 'ok', reasons }
}

/** One step towards what the computer is sent. It rests while the computer is away or at work. */
export const install = job('component.install', 'installations', (app, installation) => {
  const { installedVersion, previousVersion, state } = installation
  const { status } = computerOf(app, installation)
  const version = deliveryTo(app, installation)?.version
  const report = (next: string, more?: Partial<InstallationRecord>) =>
    void app.db.installations.update(installation, { state: next, stateDetail: null, reportedAt: now(), ...more })

  if (status === 'offline' || awaitsDiskAccess(installation)) return
  if (!version || version === installedVersion) return report('idle')
  if (status === 'busy') return report('pending_idle', { stateDetail: 'an employee on this computer is working' })
  if (installedVersion && compareVersions(version, installedVersion) < 0 && version !== previousVersion)
    return report('manual', { stateDetail: `refusing to move from ${installedVersion} down to ${version}` })
  const step = STEPS[STEPS.indexOf(state ?? '') + 1]
  if (!step) return report('idle', { installedVersion: version, previousVersion: installedVersion })
  report(step)
  later(app, install, installation, STEP_MS)
})

export const rollOut = (app: App, installation: InstallationRecord) => later(app, install, installation, STEP_MS)

export function resumeRollouts(app: App, computer: ComputerRecord): void {
  for (const each of app.db.installations.by('computer', computer.id)) if (each.target) rollOut(app, each)
}

export function followUpdatesFlag(app: App, companyId: string, key: string): void {
  if (key === 'kovra_component_updates')
    for (const computer of app.db.computers.by('company', companyId)) resumeRollouts(app, computer)
}

/** Makes a change to releases or compatibility, and sets off the computers that are sent something else by it. */
export function redeliver(app: App, component: string, change: () => void): void {
  const sent = installationsOf(app, component).map((each) => [each, deliveryTo(app, each)?.version] as const)
  change()
  for (const [each, before] of sent) if (deliveryTo(app, each)?.version !== before) rollOut(app, each)
}

/** Somebody at the Mac has switched the permission on. */
export const grantDiskAccess = job('component.consent', 'installations', (app, installation) => {
  if (awaitsDiskAccess(installation)) install.run(app, { ...installation, state: 'idle' })
})
