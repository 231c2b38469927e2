import { stableObstacle } from '@/core/rules/platform/components'
import { audit } from '../company/audit'
import { conflict, found, invalid, Refusal } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { pairId } from '../ids'
import { later } from '../jobs'
import { now, SECOND } from '../time'
import { verifiedRelease } from './manifests'
import type { InstallationRecord, ReleaseRecord } from './records'
import { componentNamed } from './registry'
import { grantDiskAccess, preflight, redeliver, releasesOf, rollOut } from './rollout'
import { pathOnSite } from './update-site'
import { componentSummaries, toDetail, toRelease, withdrawalPreview } from './views'

const componentAt = (call: PersonCall) => found(componentNamed(call.param('component')), 'Component')

const installationAt = (call: PersonCall) =>
  found(call.db.installations.get(pairId(call.param('id'), call.param('component'))), 'Installation')

function releaseAt(call: PersonCall, platform = '', arch = ''): ReleaseRecord {
  const release = call.db.componentReleases.get(pairId(componentAt(call).id, call.param('version'), platform, arch))
  if (!release) throw new Refusal(404, 'There is no such build', 'release_not_found')
  return release
}

const note = (call: PersonCall, kind: string, component: string, detail: object) =>
  void audit(call, { kind, companyId: null, objectId: component, detail: { component, ...detail } })

const noteOn = (call: PersonCall, kind: string, { companyId, computerId, component }: InstallationRecord, more = {}) =>
  void audit(call, { kind, companyId, objectId: computerId, detail: { computerId, component, ...more } })

function register(call: PersonCall) {
  const path = pathOnSite(call, call.body.text('manifestUrl')) ?? ''
  if (!/^components\/[a-z][a-z0-9-]*\/\d+\.\d+\.\d+\/manifest\.json$/.test(path))
    throw invalid('That is no manifest on the update site', 'invalid_manifest_url')
  const release = verifiedRelease(call, path)
  if (call.db.componentReleases.get(release.id)) throw conflict('It is registered already', 'release_exists')
  const { component, version, platform, arch } = call.db.componentReleases.put(release)
  const evidenceUrl = call.body.optionalText('evidenceUrl')
  note(call, 'component_release_registered', component, { version, platform, arch, evidenceUrl })
  return { release: toRelease(call, release) }
}

function setStatus(call: PersonCall): void {
  const { body, db } = call
  const release = releaseAt(call, body.text('platform'), body.text('arch'))
  const { component, version, platform, arch } = release
  const status = body.oneOf('status', ['stable', 'withdrawn'])
  const reason = status === 'withdrawn' ? body.optionalText('reason') : null
  if (release.status === 'withdrawn') throw conflict('A withdrawal is final', 'release_withdrawn')
  if (status === 'withdrawn' && !reason) throw invalid('Say why it is withdrawn', 'reason_required')
  const obstacle =
    status === 'stable' && stableObstacle(toRelease(call, release), db.compatRows.by('component', component))
  if (obstacle) throw conflict(obstacle[1], obstacle[0])

  redeliver(call, component, () => db.componentReleases.update(release, { status, withdrawnReason: reason }))
  note(call, 'component_release_status_changed', component, { version, platform, arch, status, reason })
}

function addCompat(call: PersonCall): void {
  const { body, db, user } = call
  const component = componentAt(call).id
  const [componentVersion, platform] = [body.text('componentVersion'), body.text('platform')]
  const row = { componentVersion, platform, clientVersion: body.text('clientVersion', 40) }
  const evidenceUrl = body.optionalText('evidenceUrl') ?? ''
  const id = pairId(component, ...Object.values(row))
  const builds = releasesOf(call, component).filter((each) => each.version === componentVersion)
  if (URL.parse(evidenceUrl)?.protocol !== 'https:') throw invalid('Link the evidence', 'evidence_required')
  if (!builds.some((each) => each.platform === platform && each.status !== 'withdrawn'))
    throw conflict('There is no such build', 'release_not_found')
  if (db.compatRows.get(id)) throw conflict('It is accepted already', 'compat_exists')
  redeliver(call, component, () =>
    db.compatRows.put({ ...row, id, component, evidenceUrl, createdBy: user.email, createdAt: now() }),
  )
  note(call, 'component_compat_added', component, row)
}

function removeCompat(call: PersonCall): void {
  const row = call.db.compatRows.get(pairId(...['component', 'version', 'platform', 'client'].map(call.param)))
  if (!row) throw new Refusal(404, 'There is no such row', 'compat_not_found')
  const { component, componentVersion, platform, clientVersion } = row
  redeliver(call, component, () => call.db.compatRows.remove(row))
  note(call, 'component_compat_removed', component, { componentVersion, platform, clientVersion })
}

function setTarget(call: PersonCall, target: InstallationRecord['target']): void {
  if (target && preflight(call, componentAt(call).id, target.version, call.param('id')).verdict === 'refuse')
    throw conflict('The computer cannot have this version', 'preflight_refused')
  const installation = call.db.installations.update(installationAt(call), { target })
  rollOut(call, installation)
  noteOn(call, 'computer_component_target_changed', installation, { version: target?.version, note: target?.note })
}

const COMPONENT = '/admin/kovra/components/:component'
const ON_COMPUTER = '/admin/kovra/computers/:id/components/:component'

export const componentRoutes = [
  asOperator('GET /admin/kovra/components', (call) => ({ components: componentSummaries(call) })),
  asOperator('POST /admin/kovra/components/releases', register),
  asOperator(`GET ${COMPONENT}`, (call) => toDetail(call, componentAt(call))),
  asOperator(`GET ${COMPONENT}/releases/:version/withdrawal-preview`, (call) =>
    withdrawalPreview(call, releaseAt(call, call.query('platform'), call.query('arch'))),
  ),
  asOperator(`POST ${COMPONENT}/releases/:version/status`, setStatus),
  asOperator(`POST ${COMPONENT}/compat`, addCompat),
  asOperator(`DELETE ${COMPONENT}/compat/:version/:platform/:client`, removeCompat),
  asOperator(`POST ${COMPONENT}/preflight`, (call) => {
    const [{ id }, version] = [componentAt(call), call.body.text('version')]
    return { checks: call.body.texts('computerIds').map((computerId) => preflight(call, id, version, computerId)) }
  }),
  asOperator(`PUT ${ON_COMPUTER}`, (call) =>
    setTarget(call, { version: call.body.text('version'), note: call.body.optionalText('note'), setAt: now() }),
  ),
  asOperator(`DELETE ${ON_COMPUTER}`, (call) => setTarget(call, null)),
  asOperator(`POST ${ON_COMPUTER}/open-permission`, (call) => {
    const installation = installationAt(call)
    if (call.db.computers.get(installation.computerId)?.status === 'offline') return { delivered: false }
    later(call, grantDiskAccess, installation, 20 * SECOND)
    noteOn(call, 'computer_component_permission_opened', installation)
    return { delivered: true }
  }),
]
