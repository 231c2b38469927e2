import type { ComputerHelperStatus, HelperConflict } from '@/core/device/computer-helper'
import { isSameOrigin } from '@/core/rules/addresses'

export interface Takeover {
  kind: 'takeover'
  legacyService: boolean
  foreignDaemon: boolean
  replacePairingFor: string | null
}
type TakeoverPlan = Takeover | { kind: 'none'; adoptExisting: boolean }

/** What an earlier setup left behind must go, except a pairing to this very server, which is adopted. */
export function classifyTakeover(conflict: HelperConflict | null | undefined, serverOrigin: string): TakeoverPlan {
  const { legacyService = false, foreignDaemon = false, unmanagedPairingServer: pairedTo } = conflict ?? {}
  const sameServer = Boolean(pairedTo && isSameOrigin(pairedTo, serverOrigin))
  const replacePairingFor = pairedTo && !sameServer ? pairedTo : null
  return legacyService || foreignDaemon || replacePairingFor
    ? { kind: 'takeover', legacyService, foreignDaemon, replacePairingFor }
    : { kind: 'none', adoptExisting: sameServer }
}

const AUTO_UPDATE_KEYS = {
  downloading: 'host.runtimeDownloading',
  waiting: 'host.runtimeWaiting',
  updating: 'host.runtimeUpdating',
  failed: 'host.runtimeFailed',
} as const

export type RuntimeUpdateNote = ReturnType<typeof runtimeUpdateStatus>

export function runtimeUpdateStatus(status: Partial<ComputerHelperStatus> | null) {
  const version = status?.autoUpdate?.targetVersion ?? status?.expectedRuntimeVersion ?? null
  const state = status?.autoUpdate?.state
  if (state && state in AUTO_UPDATE_KEYS)
    return { key: AUTO_UPDATE_KEYS[state], version, attention: state === 'failed' }
  if (status?.updateAvailable && version) return { key: 'host.runtimePending', version, attention: false } as const
  if (status?.runtimeDamaged) return { key: 'host.runtimeDamaged', version: null, attention: true } as const
  return { key: 'host.runtimeLatest', version: null, attention: false } as const
}
