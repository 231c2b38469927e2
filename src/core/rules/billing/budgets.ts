import type { UsableAgents } from '../../api/company/participants'
import type { Tone } from '../tone'
import { clamp, isFiniteNumber, keyOfCode } from '../values'
import { addDays, isDay } from './beijing-days'

export const BUDGET_SCOPES = ['company', 'department', 'project', 'agent', 'work_item'] as const
export const budgetScopeKey = (scope: (typeof BUDGET_SCOPES)[number]) => `bdg.scope.${scope}` as const

export const BUDGET_STATUS_TONES = { ok: 'green', near: 'amber', exceeded: 'red' } satisfies Record<string, Tone>

const BUDGET_ERRORS = [
  'budget_forbidden',
  'budget_not_found',
  'budget_exists',
  'budget_scope_not_found',
  'invalid_budget',
  'budget_increase_too_large',
] as const
export const budgetErrorKey = (code: unknown) => keyOfCode('bdg.err.', BUDGET_ERRORS, code)

const MAX_THRESHOLDS = 5
const isPercent = (piece: string) => /^\d{1,3}$/.test(piece) && Number(piece) >= 1 && Number(piece) <= 100

/** The percentages at which a budget alerts, ascending; `null` when the text is not valid. */
export function parseBudgetThresholds(text: string): number[] | null {
  const pieces = text.split(/[,，\s]+/).filter(Boolean)
  if (pieces.length > MAX_THRESHOLDS || !pieces.every(isPercent)) return null
  return [...new Set(pieces.map(Number))].sort((a, b) => a - b)
}

/** A period's `end` is the first day after it; people read the last day in it. */
export function budgetPeriodLabel(
  period: { key: string; start?: string | null; end?: string | null },
  fallback: string,
): string {
  if (period.key === 'lifetime' || !period.start || !isDay(period.end)) return fallback
  return `${period.start} ~ ${addDays(period.end, -1)}`
}

export const clampPercent = (value: number | null | undefined) => (isFiniteNumber(value) ? clamp(value, 0, 100) : 0)

/** For those who are neither owner nor admin: the head of a department may read its budgets. */
export const canReadBudgets = (enabled: boolean, usableAgents: Pick<UsableAgents, 'headOf'> | null | undefined) =>
  enabled && Boolean(usableAgents?.headOf.length)
