// Where and on what an employee runs: the saved values, and the request that changes them.
import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import type { ModelSource } from '@/core/api/platform/templates'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import { isManagedProfile, MANAGED_ENGINE, MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { computerMoveSupport } from '@/core/rules/employees/migration'
import { runtimeOn } from '@/core/rules/platform/delivery'
import { type ModelPin, supportsModelPin } from '@/core/rules/platform/model-pins'
import { sameValue } from '../use-draft'

interface RuntimeConfig {
  computerId: string
  engine: string
  pin: ModelPin
  source: ModelSource
  locked: boolean
  tools: string[]
}

export const savedConfigOf = (employee: PlatformEmployee): RuntimeConfig => ({
  computerId: employee.computerId ?? '',
  engine: employee.engine ?? MANAGED_ENGINE,
  pin: {
    model: employee.model ?? null,
    reasoningEffort: employee.reasoningEffort ?? null,
    ...(employee.model && !employee.operatorModelPin && { keepExisting: true }),
  },
  source: isManagedProfile(employee.providerProfile) ? 'platform' : 'byok',
  locked: employee.configLocked ?? false,
  tools: employee.tools ?? [],
})

/** To choose the customer's own model, or only a level for it, makes it the operator's pin. */
function modelPinChanges(saved: ModelPin, { model, reasoningEffort, keepExisting }: ModelPin, engineChanged: boolean) {
  return {
    ...((engineChanged || model !== saved.model || (saved.keepExisting && !keepExisting)) && { model }),
    ...((engineChanged || reasoningEffort !== saved.reasoningEffort) && { reasoningEffort }),
    ...(engineChanged && { fastModel: null }),
  }
}

/** `computer` is the chosen one, if it is among those offered. */
export function configPatch(saved: RuntimeConfig, chosen: RuntimeConfig, computer: PlatformComputer | undefined) {
  const { engine, tools } = chosen
  const managed = engine === MANAGED_ENGINE
  const engineChanged = engine !== saved.engine
  return {
    configLocked: chosen.locked,
    providerProfile: managed && chosen.source === 'platform' ? MANAGED_PROFILE : null,
    ...(!sameValue(tools, saved.tools) && { tools }),
    ...(computer && { computerId: computer.id, runtime: runtimeOn(computer.kind) }),
    ...(engineChanged && { engine }),
    ...(supportsModelPin(engine)
      ? modelPinChanges(saved.pin, chosen.pin, engineChanged)
      : !managed && { model: null, fastModel: null }),
  }
}

export const computersCarryMigration = (computers: readonly PlatformComputer[]) =>
  computers.some(({ migration }) => migration)

export function computerMoveOption(
  computers: readonly PlatformComputer[],
  targetId: string,
  savedId: string,
  otherChanges: boolean,
) {
  const [target, source] = [targetId, savedId].map((wanted) => computers.find(({ id }) => id === wanted))
  const offer = computerMoveSupport({
    target: computersCarryMigration(computers) && target && target !== source ? (target.migration ?? null) : undefined,
    source: source?.migration,
    targetName: target ? computerDisplayName(target) : targetId,
    sourceName: source ? computerDisplayName(source) : '未分配',
  })
  return { ...offer, enabled: offer.enabled && !otherChanges, otherChanges: offer.shown && otherChanges }
}

export function hostedLeaveWarning(offered: boolean, migrating: boolean): string {
  if (!offered)
    return '迁出平台托管电脑会保留对话、记忆、工作法与岗位说明，但会丢失原托管机本机工作目录文件与浏览器登录态（需重新在聊天里发网页登录卡）。'
  const files = migrating ? '会一并搬过去（加密暂存，搬完即删；旧电脑上的原件会保留），' : '留在旧电脑上，不会跟过去；'
  return `迁出平台托管电脑：记忆与工作文件${files}对话、工作法与岗位说明照旧；浏览器登录态不会带走（需重新在聊天里发网页登录卡）。`
}
