import type { RuntimeStanding } from '@/core/api/platform/computers'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import { compareVersions } from '@/core/rules/platform/components'
import type { App } from '../app'
import { audit } from '../company/audit'
import { addressOnSite, pathOnSite, publishedText } from '../components/update-site'
import { announceComputer, LATEST_DAEMON_VERSION, toApiComputer } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { Body } from '../http/body'
import { conflict, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { job, later } from '../jobs'
import { now, SECOND } from '../time'
import { pairedComputerAt } from './named'

const GLOBAL = { runtimeVersion: LATEST_DAEMON_VERSION, daemonVersion: LATEST_DAEMON_VERSION }

export const runtimeManifestPath = (version: string) => `runtime/package/${version}/manifest.json`

export function runtimeStanding(computer: ComputerRecord): RuntimeStanding {
  const { kind, engines, daemonVersion, runtimeTarget: override } = computer
  const target = override ?? GLOBAL
  // The runtime package comes with the platform's engine, and has the number of its daemon.
  const runtimeVersion = engines.some(({ id }) => id === MANAGED_ENGINE) ? daemonVersion : undefined
  const ahead = runtimeVersion ? compareVersions(runtimeVersion, target.runtimeVersion) : 0
  return {
    reported: kind === 'cloud' ? {} : { runtimeVersion, daemonVersion },
    target: { ...target, source: override ? 'computer' : 'global' },
    global: GLOBAL,
    override,
    runtimeBehind: ahead < 0,
    runtimeAhead: ahead > 0,
    daemonOutdated: toApiComputer(computer).daemon_outdated === true,
  }
}

function manifestAt(app: App, path: string) {
  const text = publishedText(app, path)
  if (!text) throw conflict('It is not published', 'runtime_not_published')
  try {
    const manifest = Body.parse(text)
    return { runtimeVersion: manifest.text('runtimeVersion'), daemonVersion: manifest.text('daemonVersion') }
  } catch {
    throw conflict('That is no manifest', 'runtime_manifest_unreadable')
  }
}

function targetIn(call: PersonCall): ComputerRecord['runtimeTarget'] {
  const [runtime, daemon, address] = ['runtimeVersion', 'daemonVersion', 'manifestUrl'].map((name) =>
    call.body.optionalText(name),
  )
  if (!runtime || !/^\d+\.\d+\.\d+$/.test(runtime)) throw invalid('That is no version', 'invalid_runtime_version')
  if (daemon && !/^\d+\.\d+\.\d+(-[\w.]+)?$/.test(daemon)) throw invalid('That is no version', 'invalid_daemon_version')
  const path = address ? pathOnSite(call, address) : runtimeManifestPath(runtime)
  if (!path) {
    const isSound = /^https:\/\/[^@#]+$/.test(address ?? '')
    throw invalid('That is not on the update site', isSound ? 'manifest_origin_mismatch' : 'invalid_manifest_url')
  }
  const manifest = manifestAt(call, path)
  if (manifest.runtimeVersion !== runtime) throw conflict('It is of another version', 'runtime_manifest_mismatch')
  if (daemon && daemon !== manifest.daemonVersion) throw conflict('It has another daemon', 'runtime_daemon_mismatch')
  return { ...manifest, manifestUrl: addressOnSite(call, path), setAt: now() }
}

/** Only the desktop app updates itself: while nobody works there, and never downwards. */
export const updateRuntime = job('runtime.update', 'computers', (app, computer) => {
  const { kind, supervised, status, runtimeTarget } = computer
  if (runtimeTarget && kind === 'local' && supervised && status === 'online' && runtimeStanding(computer).runtimeBehind)
    announceComputer(app, app.db.computers.update(computer, { daemonVersion: runtimeTarget.daemonVersion }))
})

export function followTarget(app: App, computer: ComputerRecord): void {
  if (computer.runtimeTarget) later(app, updateRuntime, computer, 15 * SECOND)
}

function setTarget(call: PersonCall, runtimeTarget: ComputerRecord['runtimeTarget']): void {
  const computer = call.db.computers.update(pairedComputerAt(call), { runtimeTarget })
  const { id, companyId } = computer
  announceComputer(call, computer)
  followTarget(call, computer)
  const detail = { computerId: id, runtimeVersion: runtimeTarget?.runtimeVersion ?? null }
  audit(call, { kind: 'computer_runtime_target_changed', companyId, objectId: id, detail })
}

export const runtimeTargetRoutes = [
  asOperator('PUT /admin/kovra/computers/:id/runtime-target', (call) => setTarget(call, targetIn(call))),
  asOperator('DELETE /admin/kovra/computers/:id/runtime-target', (call) => setTarget(call, undefined)),
]
