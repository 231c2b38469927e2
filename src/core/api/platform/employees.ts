// What operators send and read when they deliver, change and look into one digital employee.
import type { CompactionPolicy, CompactionProfile } from '../../rules/employees/compaction'
import type { Iso } from '../common'
import type { PlatformAccess } from '../company/oversight'
import type { ResolvedSessionPolicy, SessionPolicy, WorkDir, WorkDisk } from '../employees/employees'
import type { MemoryItem } from '../employees/memories'
import type { RuntimeLocation } from './templates'

export interface DeliveryOrder {
  blueprintId: string
  version: number
  name: string
  computerId: string
  providerProfile: string | null
  runtime?: RuntimeLocation
  params?: Record<string, string>
  role?: string
  jobDescription?: string
}

export interface GatewayTokenState {
  live: number
  /** None while a token that never expires is among them. */
  expiresAt?: Iso | null
  lastUsedAt?: Iso | null
  lastIp?: string | null
  /** When one was used from an unexpected address. */
  foreignSourceAt?: Iso | null
}

export type ComputerChange = { at: Iso } & Partial<
  Record<`${'from' | 'to'}Computer${'Id' | 'Name'}` | 'source' | 'userName' | 'approvedByName', string | null>
>

export type ConflictChoices = Record<string, 'keep' | 'overwrite'>

/** Sizes only: what an employee wrote is the customer's. */
export interface ConflictDetail {
  path: string
  kind: 'modified' | 'deleted' | 'exists'
  action: 'remove' | 'write'
  current?: { bytes: number; lines: number; sha256: string }
  incoming?: { bytes: number; lines: number }
  lines: { onlyCurrent: number; onlyIncoming: number }
}

export interface SkillChanges
  extends Record<'add' | 'update' | 'keep' | 'remove' | 'conflicts' | 'modified', string[]> {
  conflictDetails: ConflictDetail[]
}

export interface EmployeeChangePreview {
  diff: Record<string, { before: unknown; after: unknown }>
  skills?: SkillChanges
  choices?: ConflictChoices
  backup?: { paths: string[] }
  programs?: { verdict: 'satisfied' | 'advisory_missing' | 'required_missing'; missing: string[]; unreported: boolean }
  paramsAdded?: string[]
  paramsChanged?: string[]
  previewToken?: string
  /** Neither template is derived from the other. */
  unrelated?: boolean
}

export interface StoredSessionPolicy {
  override: Partial<SessionPolicy> | null
  effective: ResolvedSessionPolicy
}

export type WorkDirRow = Pick<
  WorkDir,
  'workItemId' | 'state' | 'diskBytes' | 'sizeTruncated' | 'lastUsedAt' | 'releaseRequested'
>

export interface WorkDirReport {
  dirs: WorkDirRow[]
  disk?: WorkDisk
}

export type CompactionSource = 'employee' | 'company' | 'env' | 'default'

export interface CompactionRow {
  agentId: string
  name: string
  engine: string
  applicable: boolean
  runtimeStatus: 'ready' | 'outdated' | 'unassigned' | 'unknown'
  computerName?: string
  computerDaemonVersion?: string
  minDaemonVersion: string
  employeeProfile: CompactionProfile | null
  effective: CompactionPolicy
  source: CompactionSource
}

export type EmployeeCompaction = CompactionRow & { companyEffective: CompactionPolicy }

export interface CompanyCompaction {
  companyProfile: CompactionProfile | null
  companyEffective: CompactionPolicy
  companySource: CompactionSource
  hasEntitlement: boolean
  globalDefault: CompactionPolicy
  globalDefaultSource: 'env' | 'default'
  minDaemonVersion: string
  employees: CompactionRow[]
}

export interface EmployeeRun {
  id: string
  startedAt: Iso
  status: string
  failed: boolean
  blueprintId?: string
  blueprintVersion?: number
  workItemId: string | null
  durationMs: number | null
  usageStatus: 'measured' | 'estimated' | 'unmeasured'
  inputTokens: number
  outputTokens: number
  costUsd: number
  costEstimated: boolean
}

export interface EmployeeRunsPage {
  rows: EmployeeRun[]
  nextBefore: string | null
  /** Whether the company lets operators open a run. */
  access: PlatformAccess['workProcess']
}

export interface ReplayStep {
  at: Iso
  kind: 'input' | 'event' | 'model' | 'tool' | 'approval' | 'connector' | 'message'
  level: 'error' | 'warn' | 'info'
  title: string
  /** Matched to the run by its time, not recorded by it. */
  approximate: boolean
  detail: { measured?: boolean } & Partial<
    Record<
      'text' | 'finishReason' | 'status' | 'outcome' | 'errorCode' | 'summary' | 'conversation' | 'error',
      string
    > &
      Record<'inputTokens' | 'outputTokens' | 'latencyMs' | 'durationMs', number | null>
  >
}

export interface RunProcess {
  run: EmployeeRun & { summary?: string; failureKind?: string; error?: string }
  ranOn: 'computer' | 'cloud'
  stepsReported: boolean
  truncated: ReplayStep['kind'][]
  items: ReplayStep[]
}

export type MemoryEntry = Pick<
  MemoryItem,
  'path' | 'isIndex' | 'kind' | 'pinned' | 'body' | 'bodyTruncated' | 'updatedAt' | 'source' | 'archived'
>

export interface EmployeeMemoryList {
  items: MemoryEntry[]
  truncated: boolean
  location?: 'computer'
  computerName?: string
}

export type HealthLevel = 'ok' | 'warn' | 'overflow'
type Counts<Name extends string> = Record<Name, number>

export interface EmployeeHealth {
  overall: HealthLevel
  measuredAt: Iso
  standingRules: Counts<'totalChars' | 'maxChars' | 'usageRatio' | 'ruleCount'> & {
    status: HealthLevel
    droppedRules: string[]
    truncatedRules: string[]
  }
  skillIndex: Counts<`${'total' | 'nonLearned' | 'learned'}${'Count' | 'Max'}` | 'mountedPackCount'> & {
    status: HealthLevel
  }
  learning: Counts<'activeWorkMethods' | 'totalReads' | 'pendingCandidates' | 'unackedNotices'> & {
    lastReadAt: Iso | null
  }
  runs30d: Counts<'total' | 'succeeded' | 'failed' | 'cancelled' | 'approvalRejected30d'> & {
    successRate: number | null
  }
}
