// The ledger of all companies, read as model calls: what they cost, and what for.
import type { LlmCallPage, LlmCallRecord, LlmUsageReport } from '@/core/api/platform/llm-usage'
import { unitsToCredits } from '@/core/rules/billing/credits'
import { sumOf } from '@/core/rules/lists'
import { lookUp } from '@/core/rules/values'
import type { App } from '../app'
import { avatarUrlOf, initialOf } from '../company/participants'
import { countIn, limitIn } from '../http/operator'
import { asOperator, type OpenCall } from '../http/route'
import { DAY, now } from '../time'
import { priceOf, UNITS_PER_YUAN } from './prices'
import type { UsageRecord } from './records'
import { groupsOf, unitsToYuan } from './usage'

const TOP_AGENTS = 20
const METERED_PURPOSES = { live_call: 'live-call', transcription: 'audio-transcribe', phone_call: 'phone-call' }

type Line = LlmCallRecord & { companyId: string; cost: number | null; savable: number }

/** The ledger keeps neither engine nor runtime: they are the employee's of today. */
function toLine({ db }: App, use: UsageRecord): Line {
  const { id, at, companyId, runId, payer, credits } = use
  const employee = db.employees.get(use.employeeId)
  const model = use.kind === 'model' ? use : undefined
  const { input = 0, cachedInput = 0, output = 0 } = model?.tokens ?? {}
  const cost = priceOf(use)
  const allCached =
    model?.tokens && priceOf({ ...model, tokens: { input: 0, cachedInput: input + cachedInput, output } })
  const hop = runId ? db.usage.by('run', runId).indexOf(use) : -1
  return {
    id,
    companyId,
    cost,
    createdAt: at,
    savable: cost && allCached ? cost - allCached : 0,
    ...(use.kind === 'model'
      ? {
          purpose: use.purpose,
          model: use.model,
          status: use.status,
          latencyMs: use.latencyMs,
          usageCategory: use.category,
          usageStatus: use.tokens ? (use.estimated ? 'estimated' : 'measured') : 'unmeasured',
          extras: hop < 0 ? {} : { hopIndex: hop },
        }
      : {
          purpose: METERED_PURPOSES[use.kind],
          model: use.kind,
          status: use.rule === 'call_failed' ? 'failed' : 'ok',
          usageStatus: 'measured',
          extras: { measuredMs: use.measuredMs, rule: use.rule },
        }),
    source: payer === 'customer' ? `byoa-${employee?.config.engine ?? 'unknown'}` : 'cloud',
    daemonVersion: model && db.computers.get(employee?.config.computerId)?.daemonVersion,
    inputTokens: input,
    cachedInputTokens: cachedInput,
    outputTokens: output,
    runId: runId ?? undefined,
    agentId: employee?.id,
    agentName: employee?.name,
    billingOwner: payer === 'unknown' ? undefined : payer,
    costCurrency: 'CNY',
    providerCost: cost === null ? undefined : unitsToYuan(cost),
    ...(credits !== null && { billableCost: unitsToYuan(credits), billableCredits: unitsToCredits(credits) }),
  }
}

const sinceDaysIn = (call: OpenCall) => Math.min(countIn(call, 'sinceDays', 30), 366)

/** Of every company, so that the report can offer the others. */
function linesUntil(call: OpenCall, asOf: string): Line[] {
  const since = new Date(Date.parse(asOf) - sinceDaysIn(call) * DAY).toISOString()
  const [group, needle = ''] = [call.query('sourceGroup'), call.query('modelContains')?.toLowerCase()]
  return call.db.usage
    .all()
    .filter(({ at }) => since <= at && at <= asOf)
    .map((use) => toLine(call, use))
    .filter(({ source, model }) => source.startsWith(group ?? '') && model.toLowerCase().includes(needle))
}

function countsOf(lines: Line[]) {
  const count = (test: (line: Line) => boolean) => lines.filter(test).length
  const [calls, okCalls, pricedCalls] = [
    lines.length,
    count(({ status }) => status === 'ok'),
    count(({ cost }) => cost !== null),
  ]
  return {
    calls,
    okCalls,
    pricedCalls,
    unpricedCalls: calls - pricedCalls,
    rateLimitedCalls: count(({ status }) => status === 'rate_limited'),
    failureRate: calls && (calls - okCalls) / calls,
    inputTokens: sumOf(lines, (line) => line.inputTokens),
    cachedInputTokens: sumOf(lines, (line) => line.cachedInputTokens),
    outputTokens: sumOf(lines, (line) => line.outputTokens),
    costCny: sumOf(lines, (line) => line.cost) / UNITS_PER_YUAN,
    savableCny: sumOf(lines, (line) => line.savable) / UNITS_PER_YUAN,
  }
}

function report(call: OpenCall): LlmUsageReport {
  const { db } = call
  const everyCompany = linesUntil(call, now())
  const lines = everyCompany.filter(({ companyId }) => companyId === (call.query('companyId') || companyId))
  const rank = (row: ReturnType<typeof countsOf>) =>
    call.query('rankBy') === 'cny' ? row.costCny : row.inputTokens + row.cachedInputTokens + row.outputTokens
  const rowsBy = <Key extends object>(keyOf: (line: Line) => Key, from = lines) =>
    groupsOf(from, keyOf)
      .map(({ key, items }) => ({
        ...key,
        ...countsOf(items),
        lastSeen:
          items
            .map(({ createdAt }) => createdAt)
            .sort()
            .at(-1) ?? '',
      }))
      .sort((a, b) => rank(b) - rank(a))
  const { calls, inputTokens, cachedInputTokens, outputTokens, costCny, okCalls, ...total } = countsOf(lines)
  const [dearest = null] = rowsBy(({ purpose }) => ({ purpose })).sort((a, b) => b.costCny - a.costCny)

  return {
    summary: {
      ...total,
      currency: 'CNY',
      sinceDays: sinceDaysIn(call),
      activeTenants: new Set(lines.map(({ companyId }) => companyId)).size,
      totalCalls: calls,
      cacheHitRate: inputTokens + cachedInputTokens ? cachedInputTokens / (inputTokens + cachedInputTokens) : null,
      totalInputTokens: inputTokens,
      totalCachedInputTokens: cachedInputTokens,
      totalOutputTokens: outputTokens,
      totalCostCny: costCny,
      topPurposeCny: dearest,
    },
    rollup: rowsBy(({ purpose, model, source }) => ({ purpose, model, source })),
    trend: rowsBy(({ createdAt, purpose }) => ({ day: createdAt.slice(0, 10), purpose })),
    topAgents: rowsBy(({ agentId, agentName, companyId }) => ({ agentId, agentName, companyId }))
      .slice(0, TOP_AGENTS)
      .map((row) => {
        const agent = db.employees.get(row.agentId)
        const face = agent && {
          agentAvatarUrl: avatarUrlOf(call, agent),
          agentInitial: initialOf(agent.name),
          agentAvatarBg: agent.avatarBg,
        }
        return { ...row, ...face, companyName: db.companies.get(row.companyId)?.name }
      }),
    tenants: rowsBy(({ companyId }) => ({ companyId }), everyCompany).map((row) => ({
      ...row,
      name: db.companies.get(row.companyId)?.name,
      slug: db.companies.get(row.companyId)?.slug,
    })),
    daemonVersions: rowsBy(({ daemonVersion = '', source }) => ({ daemonVersion, source })).filter(
      ({ daemonVersion }) => daemonVersion,
    ),
  }
}

/** The largest stands first. */
const ORDERS: Record<string, (line: Line) => number> = {
  cost: (line) => line.cost ?? -1,
  latency: (line) => line.latencyMs ?? 0,
  hop: (line) => -Number(line.extras?.hopIndex ?? 0),
}

function calls(call: OpenCall): LlmCallPage {
  const asked = Date.parse(call.query('asOf') ?? '')
  const asOf = asked > 0 ? new Date(asked).toISOString() : now()
  const fields = (['companyId', 'purpose', 'model', 'source', 'runId', 'agentId', 'daemonVersion'] as const).filter(
    (field) => call.query(field),
  )
  const measure = lookUp(ORDERS, call.query('sortBy')) ?? (() => 0)
  const lines = linesUntil(call, asOf)
    .filter((line) => fields.every((field) => line[field] === call.query(field)))
    .sort((a, b) => measure(b) - measure(a) || b.createdAt.localeCompare(a.createdAt))
  const rows = lines
    .slice(countIn(call, 'offset', 0))
    .slice(0, limitIn(call, 100))
    .map(({ cost, savable, ...row }) => row)
  return { rows, total: lines.length, asOf }
}

export const llmUsageRoutes = [
  asOperator('GET /admin/observability/llm', report),
  asOperator('GET /admin/observability/llm/calls', calls),
]
