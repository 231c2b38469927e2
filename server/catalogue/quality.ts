// How a template's versions did, worked out from the runs and the ledger at each request.
import type { AgentRunStatus } from '@/core/api/employees/observability'
import type { BlueprintQualityReport, QualityFailureRow, QualityVersionStats } from '@/core/api/platform/rollout'
import { beijingDateOf, beijingMidnight, lastDays } from '@/core/rules/billing/beijing-days'
import { groupBy, sumOf } from '@/core/rules/lists'
import { QualityRanges } from '@/core/rules/platform/rollout'
import { oneOf } from '@/core/rules/values'
import type { App } from '../app'
import { priceOf } from '../billing/prices'
import type { RunRecord } from '../employees/records'
import { secondsOf } from '../employees/runs'
import { dollarsOf, modelCallsOf, operatorRunStatus } from '../employees/traces'
import { asOperator } from '../http/route'
import { now, SECOND } from '../time'
import { templateAt } from './versions'

const ratio = (part: number, whole: number) => (whole ? part / whole : null)
const average = <Item>(items: Item[], amountOf: (item: Item) => number) => ratio(sumOf(items, amountOf), items.length)

/** An approval names no run: it counts for the one that its employee had begun last. */
function approvalsIn({ db }: App, runs: RunRecord[]) {
  const ids = new Set(runs.map(({ id }) => id))
  return db.approvals.all().filter(({ kind, agentId, createdAt }) => {
    if (kind !== 'tool_call' || !agentId) return false
    const begun = db.runs.by('employee', agentId).filter(({ startedAt }) => startedAt <= createdAt)
    return ids.has(begun.sort((a, b) => a.startedAt.localeCompare(b.startedAt)).at(-1)?.id ?? '')
  })
}

function statsOf(app: App, version: number, runs: RunRecord[]): QualityVersionStats {
  const count = (...wanted: AgentRunStatus[]) => runs.filter((run) => wanted.includes(operatorRunStatus(run))).length
  const ended = runs.filter((run) => !['skipped', 'running'].includes(operatorRunStatus(run)))
  const measured = ended
    .map((run) => modelCallsOf(app, run))
    .filter((calls) => calls.some(({ tokens }) => tokens !== null))
  const priced = measured.filter((calls) => calls.some((call) => priceOf(call) !== null))
  const approvals = approvalsIn(app, runs)
  const approvalsRejected = approvals.filter(({ status }) => status === 'rejected').length
  return {
    version,
    firstDay: beijingDateOf(runs.map(({ startedAt }) => startedAt).sort()[0] ?? now()),
    runs: runs.length,
    skipped: count('skipped'),
    running: count('running'),
    companies: new Set(runs.map(({ companyId }) => companyId)).size,
    employees: new Set(runs.map(({ employeeId }) => employeeId)).size,
    completed: count('completed'),
    successRate: ratio(count('completed'), ended.length),
    failed: count('failed'),
    stalled: count('stalled'),
    failureRate: ratio(count('failed', 'stalled'), ended.length),
    cancelled: count('cancelled'),
    stopRate: ratio(count('cancelled'), ended.length),
    approvalsRequested: approvals.length,
    approvalsRejected,
    approvalRejectRate: ratio(approvalsRejected, approvals.length),
    avgDurationMs: average(ended, (run) => secondsOf(run) * SECOND),
    avgToolCalls: average(ended, ({ steps }) => steps.filter(({ kind }) => kind === 'tool').length),
    avgInputTokens: average(measured, (calls) =>
      sumOf(calls, ({ tokens }) => (tokens ? tokens.input + tokens.cachedInput : 0)),
    ),
    avgOutputTokens: average(measured, (calls) => sumOf(calls, ({ tokens }) => tokens?.output ?? 0)),
    avgCostUsd: average(priced, (calls) => sumOf(calls, dollarsOf)),
    costEstimated: priced.flat().some(({ estimated }) => estimated),
    unmeasuredRuns: ended.length - measured.length,
  }
}

function failuresOf(app: App, version: number, runs: RunRecord[]): QualityFailureRow[] {
  const tally = (source: QualityFailureRow['source'], reasons: string[]) =>
    [...groupBy(reasons, String)].map(([reason, { length }]) => ({ version, source, reason, failures: length }))
  const ofRuns = runs.flatMap(({ status, failureKind = 'unknown' }) => (status === 'failed' ? failureKind : []))
  const ofCalls = runs.flatMap((run) => modelCallsOf(app, run)).flatMap(({ status }) => (status === 'ok' ? [] : status))
  return [...tally('run', ofRuns), ...tally('model', ofCalls)].sort((a, b) => b.failures - a.failures)
}

export const qualityRoute = asOperator('GET /admin/kovra/blueprints/:id/quality', (call): BlueprintQualityReport => {
  const id = templateAt(call)
  const range = lastDays(oneOf(QualityRanges, Number(call.query('days')), 30))
  const since = beijingMidnight(range.from)
  const runs = call.db.runs.all().filter(({ blueprint, startedAt }) => blueprint?.id === id && startedAt >= since)
  const byVersion = [...groupBy(runs, ({ blueprint }) => blueprint?.version ?? 0)].sort(([a], [b]) => b - a)
  return {
    ...range,
    refreshedAt: now(),
    versions: byVersion.map((group) => statsOf(call, ...group)),
    failures: byVersion.flatMap((group) => failuresOf(call, ...group)),
  }
})
