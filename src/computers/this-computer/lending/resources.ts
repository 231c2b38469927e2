// What a computer lends to virtual machines and to the shared base, as the forms begin and as the checks read.
import type { LinuxSlotsCheck, SharedBasePrecheck, VmHostStatus } from '@/core/device/computer-helper'
import { translate } from '@/core/i18n'
import { SHARED_BASE_BACKENDS } from '@/core/rules/computers/this-computer'
import { dotted } from '@/core/rules/lists'
import { clamp, isOneOf } from '@/core/rules/values'

export const MIB_PER_GIB = 1024
export const MINUTE_MS = 60_000

type Machine = Partial<VmHostStatus>

export const machineGiB = ({ memoryMib = 0 }: Machine) => Math.floor(memoryMib / MIB_PER_GIB)
const half = (whole = 0) => Math.floor(whole / 2)

/** Half the machine, until the person has set a budget. */
export function startingBudget(host: Machine) {
  const { budget } = host
  if (budget)
    return { cpus: budget.cpus, memory: budget.memoryMib / MIB_PER_GIB, disk: budget.diskGib, maxVms: budget.maxVms }
  return { cpus: Math.max(1, half(host.cpus)), memory: Math.max(1, half(machineGiB(host))), disk: 120, maxVms: 2 }
}

export function startingBase(host: Machine) {
  const { cpus, memoryMib, diskGib, idleStopMs } = host.sharedBase ?? {}
  return {
    cpus: cpus ?? clamp(half(host.cpus), 2, 4),
    memory: memoryMib ? Math.round(memoryMib / MIB_PER_GIB) : clamp(half(machineGiB(host)), 2, 8),
    disk: diskGib ?? 32,
    idleMinutes: idleStopMs ? Math.max(1, Math.round(idleStopMs / MINUTE_MS)) : 30,
  }
}

export const parseLanAllow = (text: string) =>
  text
    .split(/[\n,，]/)
    .map((address) => address.trim())
    .filter(Boolean)

export function sharedBasePrecheckSummary(answer: SharedBasePrecheck | null) {
  if (!answer) return null
  if (!answer.installed) {
    const details = answer.error ? [answer.error] : []
    return {
      tone: 'amber',
      headline: translate('computer.sharedBase.needsRuntime'),
      details,
      enableCommand: null,
    } as const
  }
  const { backend = '', maxActiveSlots = 0, needsAdmin, needsReboot, ok = answer.ok === true } = answer.compact ?? {}
  const { recommendedShape: shape, issues = [], enableCommand } = answer.precheck ?? {}
  const label = isOneOf(SHARED_BASE_BACKENDS, backend)
    ? translate(`computer.sharedBase.backend.${backend}`)
    : backend || translate('computer.sharedBase.backend.unknown')
  const slots = maxActiveSlots > 0 && translate('computer.sharedBase.slots', { n: maxActiveSlots })
  const notes = [
    needsAdmin && translate('computer.sharedBase.needsAdmin'),
    needsReboot && translate('computer.sharedBase.needsReboot'),
  ]
    .filter(Boolean)
    .join(translate('computer.sharedBase.noteSeparator'))

  const details = issues.flatMap(({ message, remediation }) =>
    message ? [remediation ? `${message} ${remediation}` : message] : [],
  )
  if (shape?.cpus && shape.memoryMib) {
    const memory = Math.round(shape.memoryMib / MIB_PER_GIB)
    details.unshift(translate('computer.sharedBase.shape', { cpus: shape.cpus, memory, disk: shape.diskGib ?? 32 }))
  }
  const headline =
    dotted(translate(ok ? 'computer.sharedBase.passed' : 'computer.sharedBase.notPassed'), label, slots) +
    (notes && translate('computer.sharedBase.notes', { notes }))
  return { tone: ok ? 'green' : 'amber', headline, details, enableCommand: enableCommand || null } as const
}

export function linuxSlotsSummary(check: LinuxSlotsCheck | null): string {
  if (!check) return ''
  if (check.supported === false) return translate('computer.sharedBase.linuxOnly')
  if (check.ready && check.desktopDeps) return translate('computer.sharedBase.linuxComplete')
  const missing = [
    !check.helperInstalled
      ? translate('computer.sharedBase.linuxNoHelper')
      : !check.helperCurrent && translate('computer.sharedBase.linuxOldHelper'),
    (check.sudoers === false || check.canRun === false) && translate('computer.sharedBase.linuxNoSudoers'),
    check.desktopDeps === false && translate('computer.sharedBase.linuxNoDesktop'),
  ].filter(Boolean)
  return missing.length > 0
    ? translate('computer.sharedBase.linuxMissing', {
        parts: missing.join(translate('computer.dedicated.autoSeparator')),
      })
    : translate('computer.sharedBase.linuxReady')
}
