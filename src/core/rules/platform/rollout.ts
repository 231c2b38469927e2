import type { BlueprintEmployeeRow, EvaluationRecord } from '../../api/platform/rollout'
import type { BlueprintStatus } from '../../api/platform/templates'

export const STATUS_MOVES: Record<BlueprintStatus, BlueprintStatus[]> = {
  draft: ['active', 'retired'],
  active: ['deprecated', 'retired'],
  deprecated: ['active', 'retired'],
  retired: [],
}

export const EVALUATION_VERDICTS = ['pass', 'partial', 'fail', 'not_run'] as const
export const EVALUATION_LIMITS = { note: 2000, runRef: 500, runId: 128 }

export const QualityRanges = [7, 30, 90] as const
export const MIN_RUNS_FOR_RATES = 20

export type EvaluationSummary = ReturnType<typeof summariseEvaluations>

/** The latest verdict of each declared case counts. */
export function summariseEvaluations(caseIds: readonly string[], records: readonly EvaluationRecord[]) {
  const newestFirst = records.toSorted((a, b) => b.recordedAt.localeCompare(a.recordedAt))
  const rows = caseIds.map((caseId) => ({ caseId, latest: newestFirst.find((record) => record.caseId === caseId) }))
  const passed = rows.filter(({ latest }) => latest?.verdict === 'pass').length
  const unrecorded = rows.filter(({ latest }) => !latest).length
  return { rows, passed, total: rows.length, allPassed: passed > 0 && passed === rows.length, unrecorded }
}

type Upgradable = Pick<BlueprintEmployeeRow, 'managedBy' | 'version' | 'pinnedVersion'>

const isBehind = ({ managedBy, version }: Upgradable, target: number) => managedBy !== 'customer' && version < target
const pinAllows = ({ pinnedVersion }: Upgradable, target: number) => (pinnedVersion ?? target) === target

export const batchUpgradeCandidates = <Row extends Upgradable>(employees: readonly Row[], target: number) =>
  employees.filter((each) => isBehind(each, target) && pinAllows(each, target))

export const pinnedElsewhereEmployees = <Row extends Upgradable>(employees: readonly Row[], target: number) =>
  employees.filter((each) => isBehind(each, target) && !pinAllows(each, target))
