import type { Day, Decimal, Iso, Rows } from '../common'
import { buildQuery, get } from '../request'

export type WalletStatus = 'ok' | 'low' | 'exhausted'

export interface CompanyWallet {
  enforced: boolean
  status: WalletStatus
  balanceCredits: Decimal
  grantedCredits: Decimal
  usedCredits: Decimal
  nextExpiry?: Day | null
  periodStart?: Day | null
  /** Exclusive. */
  periodEnd?: Day | null
}

export interface SeatCount {
  used: number
  /** `null`: unlimited. */
  limit: number | null
}

export interface SeatUsage {
  agents: SeatCount
  platformModelAgents: SeatCount
  humans: SeatCount
  exemptSteward: boolean
  /** `end` is exclusive. */
  period?: { start: Day; end: Day } | null
  source: 'entitlement' | 'tier'
}

export type MeteredKind = 'live_call' | 'transcription' | 'phone_call'
export type MeteredRule = 'billed' | 'call_failed' | 'interview_quota' | 'too_short' | 'transcription_quota'

interface MeteredUse {
  kind: MeteredKind
  agentName: string | null
  measuredMs: number
  credits: Decimal
}

export interface MeteredUsageMonth {
  /** "YYYY-MM". */
  month: string
  summary: (MeteredUse & { agentId: string | null; count: number; freeMs: number })[]
  items: (MeteredUse & { id: string; createdAt: Iso; rule: MeteredRule })[]
  quota: { usedMinutes: number; quotaMinutes: number; remainingMinutes: number; overrideMinutes: number | null }
}

export type AttributionDimension = 'department' | 'project' | 'agent' | 'workItem'
export type UsageDimension = AttributionDimension | 'day' | 'usageCategory'

export interface UsageRow {
  group: Partial<Record<UsageDimension, string | null>>
  calls: number
  failedCalls: number
  measuredCalls: number
  estimatedCalls: number
  unmeasuredCalls: number
  unpricedCalls: number
  payerUnknownCalls: number
  billableCredits: Decimal | null
  currency: string | null
  priced: boolean
}

export interface UsageSummary extends Rows<UsageRow> {
  cacheHitPercent: number | null
  timeZone: string
}

export interface UsageAttribution extends Rows<UsageRow> {
  labels: Record<string, { name: string; inactive?: boolean; status?: string; projectName?: string }>
}

/** Both days are included. */
interface DayRange {
  from?: Day
  to?: Day
}

interface UsageFilter extends DayRange {
  groupBy?: readonly UsageDimension[]
  projectId?: string
  agentId?: string
  departmentId?: string
}

interface AttributionRequest extends DayRange {
  by: AttributionDimension
  /** `null` asks for the calls that have no such thing. */
  filters: Partial<Record<`${AttributionDimension}Id`, string | null>>
}

export const wallet = () => get<{ wallet: CompanyWallet }>('/kovra/wallet')
export const metered = (month?: string) => get<MeteredUsageMonth>(`/kovra/wallet/metered${buildQuery({ month })}`)
export const seats = () => get<SeatUsage>('/kovra/admin/seats')
export const usageSummary = ({ from, to, groupBy, projectId, agentId, departmentId }: UsageFilter = {}) =>
  get<UsageSummary>(`/kovra/usage/summary${buildQuery({ from, to, groupBy, projectId, agentId, departmentId })}`)
export function usageAttribution({ from, to, by, filters }: AttributionRequest) {
  const narrowing = Object.entries(filters).map(([name, id]) => [name, id === null ? '__none__' : id])
  return get<UsageAttribution>(
    `/kovra/usage/attribution${buildQuery({ from, to, by, ...Object.fromEntries(narrowing) })}`,
  )
}
