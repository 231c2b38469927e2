// A run as operators see it: its numbers always, its steps only redacted.
import type { EmployeeRun, ReplayStep, RunProcess } from '@/core/api/platform/employees'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import type { EmployeeRecord, RunRecord } from '../employees/records'
import { dollarsOf, modelCallsOf, operatorRunStatus, toAgentRun } from '../employees/traces'
import { DAY, fromNow, now } from '../time'

const KEPT_DAYS = 30
const STEPS_OF_A_KIND = 200

export const recentRunsOf = ({ db }: App, { id }: EmployeeRecord) =>
  db.runs.by('employee', id).filter(({ startedAt }) => startedAt >= fromNow(-KEPT_DAYS * DAY))

const SECRETS: [RegExp, string][] = [
  [/((?:password|passwd|token|secret|api[_-]?key|密码|口令)["']?\s*[:=：]\s*|Bearer\s+)\S+/gi, '$1[已隐去]'],
  [/[\w.+-]{1,64}@[\w-]+(?:\.[\w-]+)+/g, '[邮箱]'],
  [/\b\d{11,19}[\dXx]?\b/g, '[号码]'],
]

const redact = (text: string) => SECRETS.reduce((rest, [pattern, mask]) => rest.replace(pattern, mask), text)

export function toEmployeeRun(app: App, run: RunRecord): EmployeeRun {
  const { id, startedAt, endedAt, blueprint, workItemId } = run
  const { durationMs } = toAgentRun(app, run)
  const status = operatorRunStatus(run)
  const calls = modelCallsOf(app, run).filter(({ tokens }) => tokens)
  const costEstimated = calls.some(({ estimated }) => estimated)
  return {
    id,
    startedAt,
    status,
    failed: status === 'failed',
    blueprintId: blueprint?.id,
    blueprintVersion: blueprint?.version,
    workItemId,
    durationMs: (endedAt ? durationMs : null) ?? null,
    usageStatus: calls.length === 0 ? 'unmeasured' : costEstimated ? 'estimated' : 'measured',
    inputTokens: sumOf(calls, ({ tokens }) => tokens && tokens.input + tokens.cachedInput),
    outputTokens: sumOf(calls, ({ tokens }) => tokens?.output ?? 0),
    costUsd: sumOf(calls, dollarsOf),
    costEstimated,
  }
}

const ORDER: ReplayStep['kind'][] = ['input', 'model', 'tool', 'approval', 'message']

export function processOf(app: App, employee: EmployeeRecord, run: RunRecord): RunProcess {
  const { db } = app
  const onComputer = db.computers.get(employee.config.computerId)?.kind !== 'cloud'
  const conversation = db.conversations.get(run.conversationId)?.title || undefined
  const plain = { level: 'info', approximate: false } as const
  const steps: ReplayStep[] = [
    ...run.steps.map(({ at, kind, title, text }) => ({
      ...plain,
      at,
      kind,
      title: redact(title),
      approximate: onComputer && kind === 'message',
      // A computer reports neither a tool's arguments nor its output.
      detail:
        kind === 'tool'
          ? { status: 'ok', text: onComputer ? undefined : redact(text) }
          : { text: redact(text), conversation },
    })),
    ...modelCallsOf(app, run).map(
      ({ at, model, status, tokens, latencyMs }): ReplayStep => ({
        ...plain,
        at,
        kind: 'model',
        level: status === 'ok' ? 'info' : 'warn',
        title: model,
        detail: {
          measured: Boolean(tokens),
          inputTokens: tokens && tokens.input + tokens.cachedInput,
          outputTokens: tokens?.output,
          latencyMs,
          finishReason: status === 'ok' ? undefined : status,
        },
      }),
    ),
    ...db.approvals
      .by('company', run.companyId)
      .filter(
        ({ agentId, createdAt }) =>
          agentId === employee.id && createdAt >= run.startedAt && createdAt <= (run.endedAt ?? now()),
      )
      .map(
        ({ createdAt, kind, status, summary }): ReplayStep => ({
          ...plain,
          at: createdAt,
          kind: 'approval',
          approximate: true,
          title: kind,
          detail: { status, summary: redact(summary) },
        }),
      ),
  ]
  const byKind = ORDER.map((kind) => steps.filter((step) => step.kind === kind))
  const { summary, failureKind, error } = run
  return {
    run: {
      ...toEmployeeRun(app, run),
      summary: summary && redact(summary),
      failureKind,
      error: error && redact(error),
    },
    ranOn: onComputer ? 'computer' : 'cloud',
    stepsReported: run.steps.length > 0,
    truncated: ORDER.filter((_, index) => (byKind[index]?.length ?? 0) > STEPS_OF_A_KIND),
    items: byKind.flatMap((each) => each.slice(0, STEPS_OF_A_KIND)).sort((a, b) => a.at.localeCompare(b.at)),
  }
}
