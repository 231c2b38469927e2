// Where an employee's sandbox may connect. An employee can only be stricter than its company.
import type { AgentEgress, EgressMode } from '../../api/employees/employee-policies'
import { keyOfCode, lookUp } from '../values'

export const EGRESS_MODES: readonly EgressMode[] = ['open_public', 'kovra_only']

type EgressChoice = 'follow' | 'kovra_only'
type StoredMode = string | null | undefined

export function egressControlState({ enabled, canManage }: { enabled: boolean; canManage: boolean }) {
  if (enabled) return canManage ? 'editable' : 'readonly'
  return canManage ? 'off' : 'hidden'
}

export const egressModesFor = (enabled: boolean) => (enabled ? EGRESS_MODES : [])
export const egressModeOrDefault = (mode: StoredMode): EgressMode => (mode === 'kovra_only' ? mode : 'open_public')
export const employeeEgressChoice = (mode: StoredMode): EgressChoice => (mode === 'kovra_only' ? mode : 'follow')
export const egressModeFromChoice = (choice: EgressChoice) => (choice === 'kovra_only' ? choice : null)

interface EgressOption {
  value: EgressChoice
  disabled: boolean
  reasonKey?: 'egress.byokReason'
}

/** A model on the customer's own account lies outside the strict mode, so such an employee may only stay in it. */
export function employeeEgressOptions({
  enabled,
  employee,
  platformModel,
}: Pick<AgentEgress, 'enabled' | 'employee' | 'platformModel'>): EgressOption[] {
  if (!enabled) return []
  const disabled = !platformModel && employee !== 'kovra_only'
  return [
    { value: 'follow', disabled: false },
    { value: 'kovra_only', disabled, reasonKey: platformModel ? undefined : 'egress.byokReason' },
  ]
}

export const egressModeKey = (mode: StoredMode) => `egress.mode.${egressModeOrDefault(mode)}` as const
export const egressModeSubKey = (mode: StoredMode) => `egress.mode.${egressModeOrDefault(mode)}Sub` as const
export const egressSourceKey = (source: unknown) =>
  keyOfCode('egress.source.', ['employee', 'company'], source) ?? 'egress.source.default'

export const EGRESS_IMPACT_KEYS = [
  'egress.impact.browser',
  'egress.impact.computerUse',
  'egress.impact.platformModel',
] as const
export const EGRESS_UNCOVERED_KEYS = [
  'egress.uncovered.connectors',
  'egress.uncovered.t3code',
  'egress.uncovered.dns',
  'egress.uncovered.model',
] as const

const EGRESS_ERROR_KEYS = {
  egress_cannot_loosen: 'egress.err.cannotLoosen',
  egress_byok_unsupported: 'egress.err.byok',
  sandbox_egress_gate_off: 'egress.err.gateOff',
  invalid_mode: 'egress.err.invalidMode',
  not_found: 'egress.err.notFound',
  forbidden: 'egress.err.forbidden',
} as const

export const egressErrorKey = (code: unknown) => lookUp(EGRESS_ERROR_KEYS, code) ?? null

export const egressReasonText = (refusal: string | null | undefined) =>
  refusal?.replace(/^\s*kovra-egress:/, '').trim() || null
