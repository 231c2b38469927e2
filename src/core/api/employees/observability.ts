import type { Iso, Open } from '../common'
import { formQuery, get, path } from '../request'

export type AgentRunStatus = 'running' | 'stalled' | 'failed' | 'completed' | 'skipped' | 'cancelled'

export interface AgentRun {
  id: string
  agentName: string
  agentAvatarUrl?: string | null
  status: AgentRunStatus
  startedAt: Iso
  durationMs: number
  stage?: string
  error?: string
  summary?: string
  inboxCount: number
  toolCallCount: number
  tokenCount: number
}

export interface AgentRunEvent {
  id: string
  createdAt: Iso
  level: 'debug' | 'info' | 'warn' | 'error'
  kind: Open<'model.request' | 'model.response' | `tool.${string}`>
  title: string
  /** Differs by `kind`; any text in it may have been cut to `{text, length, truncated}`. */
  data?: Record<string, unknown>
}

export interface ModelPrice {
  model: string
  inPer1M: number
  cachedInPer1M: number
  outPer1M: number
  estimated: boolean
  role?: 'triage' | 'turn'
}

interface TriageFigures {
  triageCount: number
  triageCostUsd: number
  avgTurnCostUsd: number
  turnCacheHitRate: number
}

export interface TriageDecision {
  id: string
  createdAt: Iso
  agentName: string
  actionable: boolean
  source: string
  measured: boolean
  costUsd: number
  inputTokens: number
  cachedInputTokens: number
  estSavingUsd?: number | null
  reason?: string
}

export interface TriageEconomics extends TriageFigures {
  triageMeasuredCount: number
  triageSkipCount: number
  triageWakeCount: number
  triageOverheadUsd: number
  triageInputTokens?: number
  turnCount: number
  estimatedAvoidedUsd: number
  estimatedNetSavingsUsd?: number
  byoaShare: number
  costEstimated: boolean
  unitPrices: ModelPrice[]
  priceTable?: ModelPrice[]
  perAgent: (TriageFigures & {
    agentId: string
    agentName: string
    skipCount: number
    estimatedNetSavingsUsd: number
  })[]
  recent: TriageDecision[]
}

export interface WakeEconomics {
  sinceHours: number
  costEstimated: boolean
  buckets: {
    conversationKind: 'group' | 'direct'
    runs: number
    silentRuns: number
    silentRate: number
    silentSpendUsd: number
  }[]
  turnsPerMessage: {
    conversationKind: 'group' | 'direct'
    messages: number
    turns: number
    avgTurns: number
    medianTurns: number
    hist: { turns: '0' | '1' | '2' | '3-5' | '6+'; messages: number }[]
  }[]
}

export interface WorkspaceEntry {
  path: string
  size: number
}

export interface WorkspaceFile extends WorkspaceEntry {
  lineCount: number
  updatedAt: Iso
  body: string
}

interface RunFilter {
  agentId?: string
  status?: AgentRunStatus | 'all'
  limit?: number
}

interface EconomicsFilter {
  agentId?: string
  sinceHours?: number
}

const runsQuery = ({ agentId, status, limit }: RunFilter = {}) =>
  formQuery({ agentId, status: status === 'all' ? null : status, limit: limit || null })
const economicsQuery = ({ agentId, sinceHours }: EconomicsFilter = {}) =>
  formQuery({ agentId, sinceHours: sinceHours || null })

export const getAgentRuns = (filter?: RunFilter) => get<AgentRun[]>(`/agents/observability/runs${runsQuery(filter)}`)
export const getAgentRunEvents = (runId: string) =>
  get<AgentRunEvent[]>(path`/agents/observability/runs/${runId}/events`)
export const getTriageEconomics = (filter?: EconomicsFilter) =>
  get<TriageEconomics>(`/agents/observability/triage${economicsQuery(filter)}`)
export const getWakeEconomics = (filter?: EconomicsFilter) =>
  get<WakeEconomics>(`/agents/observability/wakes${economicsQuery(filter)}`)
export const listAgentWorkspace = (agentId: string) =>
  get<WorkspaceEntry[]>(path`/devtools/agent-workspace?agentId=${agentId}`)
export const readAgentWorkspaceFile = (agentId: string, file: string) =>
  get<WorkspaceFile>(path`/devtools/agent-workspace/file?agentId=${agentId}&path=${file}`)
