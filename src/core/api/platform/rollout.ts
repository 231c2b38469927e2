// How a template's version is judged, granted and brought to the employees that use it.
import type { Day, Iso } from '../common'

export type EvaluationVerdict = 'pass' | 'partial' | 'fail' | 'not_run'

export interface EvaluationRecord {
  caseId: string
  verdict: EvaluationVerdict
  note?: string
  /** Where the full record of the judged run is kept. */
  runRef?: string
  runId?: string
  recordedAt: Iso
}

type QualityCounts = Record<'runs' | 'skipped' | 'running' | 'completed' | 'failed' | 'stalled' | 'cancelled', number> &
  Record<'companies' | 'employees' | 'approvalsRejected' | 'approvalsRequested' | 'unmeasuredRuns', number>
/** From 0 to 1, or none where there is nothing to divide by. */
type QualityRates = Record<'successRate' | 'failureRate' | 'stopRate' | 'approvalRejectRate', number | null>
type QualityAverages = Record<
  'avgDurationMs' | 'avgToolCalls' | 'avgInputTokens' | 'avgOutputTokens' | 'avgCostUsd',
  number | null
>

export interface QualityVersionStats extends QualityCounts, QualityRates, QualityAverages {
  version: number
  firstDay: Day
  costEstimated: boolean
}

export interface QualityFailureRow {
  version: number
  source: 'run' | 'model' | 'connector' | 'tool'
  reason: string
  failures: number
}

export interface BlueprintQualityReport {
  from: Day
  to: Day
  refreshedAt?: Iso
  versions: QualityVersionStats[]
  failures: QualityFailureRow[]
}

export interface CompanyBlueprintGrant {
  companyId: string
  companyName?: string
  grantedAt: Iso
  revokedAt?: Iso | null
  pinnedVersion?: number
  pinnedAt?: Iso
}

export interface GrantPinResult {
  pinnedVersion: number | null
  employeesOffPin: number
}

export interface BlueprintEmployeeRow {
  id: string
  name: string
  companyId: string
  companyName: string
  version: number
  pinnedVersion?: number | null
  managedBy: 'platform' | 'customer'
  providerProfile?: string | null
  computerName?: string | null
}

export interface UpgradeBatchHeader {
  /** The batch's name, and its idempotency key. */
  requestId: string
  targetVersion: number
  createdAt: Iso
}

export interface UpgradeBatchItem {
  agentId: string
  employeeName: string
  companyId: string
  companyName: string
  fromVersion: number
  state: 'pending' | 'succeeded' | 'failed' | 'skipped'
  /** Conflicts in which the employee's own file was kept. */
  keptFiles: number
  /** An error's code, or a text. */
  message?: string
  attempts: number
}

export interface UpgradeBatch {
  batch: UpgradeBatchHeader
  items: UpgradeBatchItem[]
}

export interface UpgradeBatchPage {
  /** Newest first. */
  batches: UpgradeBatchHeader[]
  nextBefore?: string
}
