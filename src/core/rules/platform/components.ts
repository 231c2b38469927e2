// What console and server must judge alike about software components.
import type { Build, Combination, ComponentComputer, ComponentRelease } from '../../api/platform/components'
import { isOneOf } from '../values'

export const STALE_TARGET_MS = 86_400_000

/** By their first three numbers. */
export function compareVersions(a: string, b: string): number {
  const part = (version: string, index: number) => Number(version.split('.')[index]) || 0
  return [0, 1, 2].map((index) => part(a, index) - part(b, index)).find(Boolean) ?? 0
}

export const isTargetStale = ({ targetSetAt }: Pick<ComponentComputer, 'targetSetAt'>, now: number) =>
  now - Date.parse(targetSetAt ?? '') > STALE_TARGET_MS

export const awaitsDiskAccess = ({ state, stateDetail }: Pick<ComponentComputer, 'state' | 'stateDetail'>) =>
  state === 'awaiting_consent' && stateDetail === 'full_disk_access_missing'

export function needsComponentAttention(computer: ComponentComputer, now = Date.now()): boolean {
  const { state, targetVersion, installedVersion } = computer
  if (isOneOf(['rolled_back', 'incompatible', 'manual'], state) || awaitsDiskAccess(computer)) return true
  return Boolean(targetVersion) && targetVersion !== installedVersion && isTargetStale(computer, now)
}

export const effectiveComponentTarget = ({
  delivery,
  targetVersion,
}: Pick<ComponentComputer, 'delivery' | 'targetVersion'>) => (delivery ? delivery.version : targetVersion) ?? null

export const runsOn = (build: Build, { platform, arch }: Pick<ComponentComputer, 'platform' | 'arch'>) =>
  build.platform === platform && build.arch === arch

/** The versions of the operated software that a component's version is accepted with. */
export const acceptedClients = (compat: readonly Combination[], { version, platform }: Omit<Build, 'arch'>) =>
  compat.filter((row) => row.componentVersion === version && row.platform === platform).map((row) => row.clientVersion)

/** `null`: it can't be told. */
export function isCompatibleCombination(
  {
    installedVersion: version,
    clientVersion,
    platform,
  }: Pick<ComponentComputer, 'installedVersion' | 'clientVersion' | 'platform'>,
  compat: readonly Combination[],
): boolean | null {
  if (compat.length === 0 || !version || !clientVersion || !platform) return null
  return acceptedClients(compat, { version, platform }).includes(clientVersion)
}

/** Why a release may not be made stable: the server's code, and the console's words. */
export function stableObstacle(
  release: ComponentRelease,
  compat: readonly Combination[],
): [code: string, text: string] | null {
  const { status, notarized, contract } = release
  if (status === 'stable') return ['already_stable', '已经是正式版']
  if (status === 'withdrawn') return ['release_withdrawn', '撤回的版本不能再改']
  if (!notarized) return ['not_notarized', '没有公证的构建只能停在试用']
  if (!contract.kept) return ['contract_unverified', '这个版本的工具合约快照还没收入主仓']
  if (contract.issues.length > 0) return ['contract_unverified', `工具合约快照与登记表不一致：${contract.issues[0]}`]
  return acceptedClients(compat, release).length > 0 ? null : ['no_compatibility', '先新增至少一条带验收证据的兼容行']
}
