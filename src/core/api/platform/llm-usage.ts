import type { Day, Decimal, Iso } from '../common'

export interface LlmUsageCounts {
  calls: number
  /** Without those that the cache served. */
  inputTokens: number
  cachedInputTokens: number
  outputTokens: number
  reasoningTokens?: number
  costCny: number
  pricedCalls?: number
  unpricedCalls?: number
}

export type Priced = Pick<LlmUsageCounts, 'pricedCalls' | 'unpricedCalls'>

export interface LlmUsageSummary extends Priced {
  currency: string
  sinceDays: number
  activeTenants: number
  totalCalls: number
  rateLimitedCalls: number
  failureRate: number
  cacheHitRate: number | null
  totalInputTokens: number
  totalCachedInputTokens: number
  totalOutputTokens: number
  totalCostCny: number
  /** What caching every input would save. */
  savableCny: number
  topPurposeCny: { purpose: string; costCny: number } | null
}

export interface LlmRollupRow extends LlmUsageCounts {
  purpose: string
  model: string
  source: string
  okCalls: number
  rateLimitedCalls: number
  savableCny: number
  costEstimated?: boolean
}

export interface LlmTrendBucket extends Priced, Pick<LlmUsageCounts, 'costCny' | 'inputTokens' | 'cachedInputTokens'> {
  /** In UTC. */
  day: Day
  purpose: string
}

export interface LlmAgentRow extends LlmUsageCounts {
  agentId?: string
  agentName?: string
  agentAvatarUrl?: string | null
  agentInitial?: string
  agentAvatarBg?: string
  companyId?: string
  companyName?: string
}

export type LlmTenantRow = LlmUsageCounts & { companyId: string; name?: string; slug?: string }
export type LlmDaemonRow = LlmUsageCounts & {
  daemonVersion: string
  source: string
  failureRate: number
  lastSeen: Iso
}

export interface LlmUsageReport {
  summary: LlmUsageSummary
  rollup: LlmRollupRow[]
  trend: LlmTrendBucket[]
  topAgents: LlmAgentRow[]
  tenants: LlmTenantRow[]
  daemonVersions: LlmDaemonRow[]
}

export interface LlmCallRecord
  extends Pick<LlmUsageCounts, 'inputTokens' | 'cachedInputTokens' | 'outputTokens' | 'reasoningTokens'> {
  id: string
  createdAt: Iso
  purpose: string
  model: string
  source: string
  daemonVersion?: string
  status: string
  latencyMs?: number
  error?: string
  runId?: string
  agentId?: string
  agentName?: string
  extras?: Record<string, unknown>
  usageStatus?: string
  usageVia?: 'gateway'
  billingOwner?: string
  usageCategory?: string
  priceVersion?: string
  priceTier?: string
  providerCost?: Decimal
  billableCost?: Decimal
  costCurrency?: string
  billableCredits?: Decimal
  costCny?: number | null
}

export interface LlmCallPage {
  rows: LlmCallRecord[]
  total: number
  /** Sent back with the next page's request, so that new calls don't shift the pages. */
  asOf: Iso
}
