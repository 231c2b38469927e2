import type {
  ComponentComputer,
  ComponentDetail,
  ComponentRelease,
  ComponentSummary,
  UncoveredCombination,
  WithdrawalImpact,
  WithdrawalPreview,
} from '@/core/api/platform/components'
import { acceptedClients, needsComponentAttention } from '@/core/rules/platform/components'
import type { App } from '../app'
import type { OpenCall } from '../http/route'
import { pairId } from '../ids'
import { manifestPath } from './manifests'
import type { ReleaseRecord } from './records'
import { COMPONENTS, type Component } from './registry'
import { deliveryTo, fits, installationsOf, releasesOf, toComponentComputer } from './rollout'
import { addressOnSite } from './update-site'

const computersWith = (app: App, component: string) =>
  installationsOf(app, component).map((each) => toComponentComputer(app, each))

export const componentSummaries = (app: App) =>
  COMPONENTS.map(({ id, name }): ComponentSummary => {
    const newest = (status: string) => releasesOf(app, id).find((each) => each.status === status)?.version ?? null
    const computers = computersWith(app, id)
    return {
      id,
      name,
      stable: newest('stable'),
      trial: newest('trial'),
      installed: computers.filter(({ installedVersion }) => installedVersion).length,
      attention: computers.filter((each) => needsComponentAttention(each)).length,
    }
  })

export const toRelease = (
  call: OpenCall,
  { id, component, minDaemonVersion, ...release }: ReleaseRecord,
): ComponentRelease => ({ ...release, manifestUrl: addressOnSite(call, manifestPath(component, release.version)) })

function uncovered(computers: ComponentComputer[], compat: ComponentDetail['compat']): UncoveredCombination[] {
  const combinations = new Map<string, UncoveredCombination>()
  for (const { installedVersion: componentVersion, clientVersion, platform } of computers) {
    if (!clientVersion || !platform) continue
    const rows = compat.filter((row) => row.platform === platform && row.clientVersion === clientVersion)
    if (rows.some((row) => !componentVersion || row.componentVersion === componentVersion)) continue
    const key = pairId(componentVersion ?? '', clientVersion, platform)
    const count = (combinations.get(key)?.computers ?? 0) + 1
    combinations.set(key, { componentVersion, clientVersion, platform, computers: count })
  }
  return [...combinations.values()]
}

export function toDetail(call: OpenCall, { id, name }: Component): ComponentDetail {
  const compat = call.db.compatRows.by('component', id).map(({ id, component, ...row }) => row)
  const computers = computersWith(call, id)
  const releases = releasesOf(call, id).map((each) => toRelease(call, each))
  return { name, releases, compat, computers, uncoveredClientVersions: uncovered(computers, compat) }
}

const named = ({ computerId, computerName, companyName }: ComponentComputer) => ({
  computerId,
  computerName,
  companyName,
})

export function withdrawalPreview(app: App, release: ReleaseRecord): WithdrawalPreview {
  const { id, component, version, platform } = release
  const computers = installationsOf(app, component).flatMap((installation): WithdrawalImpact[] => {
    const computer = toComponentComputer(app, installation)
    const { targetVersion, installedVersion, delivery } = computer
    const isSent = [targetVersion, delivery?.version].includes(version)
    if (!fits(app, release, installation) || !(isSent || installedVersion === version)) return []
    const next = isSent ? deliveryTo(app, installation, release) : undefined
    const action = next?.action === 'install' ? 'rollback' : (next?.action ?? 'unchanged')
    return [{ ...named(computer), action, nextVersion: next?.version ?? null, targetVersion }]
  })
  const clientVersions = acceptedClients(app.db.compatRows.by('component', component), release)
  const remainingArchitectures = releasesOf(app, component)
    .filter((each) => each.id !== id && each.version === version && each.platform === platform)
    .flatMap(({ status, arch }) => (status === 'withdrawn' ? [] : arch))
  const affected = computersWith(app, component).filter(
    (each) => each.installedVersion === version && each.platform === platform && each.compatible,
  )
  const affectedComputers = remainingArchitectures.length > 0 ? [] : affected.map(named)
  return { computers, compatibility: { clientVersions, remainingArchitectures, affectedComputers } }
}
