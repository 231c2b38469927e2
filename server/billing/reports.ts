// What the ledger says of one company: its costs, and what was billed by the minute.
import { isDeepStrictEqual } from 'node:util'
import type { MeteredUsageMonth } from '@/core/api/billing/credits'
import type { PhoneUsageSummary, PlatformUsageRow, UsageReconcileReport } from '@/core/api/platform/billing'
import { beijingDate, beijingDateOf } from '@/core/rules/billing/beijing-days'
import { creditsToUnits, unitsToCredits } from '@/core/rules/billing/credits'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { audit } from '../company/audit'
import { nameOf } from '../company/participants'
import { companyAt } from '../http/operator'
import { invalid } from '../http/refusal'
import { asManager, asOperator, type OpenCall } from '../http/route'
import { MINUTE, newestFirst, SECOND } from '../time'
import { CREDITS_PER_MINUTE, priceOf } from './prices'
import type { MeteredUse, UsageRecord } from './records'
import { groupsOf, groupUsage, modelCallsIn, unitsToYuan, usageOf } from './usage'
import { walletOf } from './wallet'

const DEFAULT_INTERVIEW_MINUTES = 300
const LISTED_ITEMS = 50

const billed = (uses: readonly UsageRecord[]) => sumOf(uses, ({ credits }) => credits)

const modelCallsAsked = (call: OpenCall) => modelCallsIn(call, companyAt(call).id, call.query('from'), call.query('to'))

function costRows(call: OpenCall): PlatformUsageRow[] {
  const groupBy = (['agent', 'billingOwner', 'usageCategory'] as const).filter((name) =>
    call.query('groupBy')?.split(',').includes(name),
  )
  return groupUsage(modelCallsAsked(call), groupBy).flatMap(({ group, uses }) =>
    usageOf(uses).map(({ calls, unmeasuredCalls, billableCredits }) => ({
      group,
      calls,
      unmeasuredCalls,
      billableCredits,
      providerCost: uses.some((use) => priceOf(use) !== null) ? unitsToYuan(sumOf(uses, priceOf)) : null,
      billableCost: billableCredits && unitsToYuan(billed(uses)),
    })),
  )
}

/** Holds the days that the usage pages are given against the single lines. */
function reconcile(call: OpenCall): UsageReconcileReport {
  const uses = modelCallsAsked(call)
  const settled = uses.filter(({ at }) => beijingDateOf(at) <= beijingDate(-2))
  const days = usageOf(settled, ['day']).map(({ group, calls, billableCredits }) => {
    const lines = settled.filter(({ at }) => beijingDateOf(at) === group.day)
    const ledger = { calls: lines.length, billableCost: unitsToYuan(billed(lines)) }
    const rollup = { calls, billableCost: unitsToYuan(Number(creditsToUnits(billableCredits) ?? 0n)) }
    return { day: group.day ?? '', currency: 'CNY', matches: isDeepStrictEqual(ledger, rollup), ledger, rollup }
  })
  const mismatchedDays = days.filter(({ matches }) => !matches).length
  const { estimatedCalls = 0, payerUnknownCalls = 0 } = usageOf(uses)[0] ?? {}
  const unpricedCalls = uses.filter((use) => priceOf(use) === null).length
  const comparedThrough =
    days
      .map(({ day }) => day)
      .sort()
      .at(-1) ?? null
  return {
    ok: mismatchedDays === 0,
    mismatchedDays,
    comparedThrough,
    estimatedCalls,
    payerUnknownCalls,
    unpricedCalls,
    days,
  }
}

const thisMonth = () => beijingDate().slice(0, 7)

const meteredUsesOf = ({ db }: App, companyId: string, month = thisMonth()) =>
  db.usage
    .by('company', companyId)
    .filter(
      (use): use is UsageRecord & MeteredUse => use.kind !== 'model' && beijingDateOf(use.at).slice(0, 7) === month,
    )

const interviewMinutesOf = ({ db }: App, companyId: string) =>
  db.companies.get(companyId)?.policies.interviewQuota?.monthlyMinutes ?? DEFAULT_INTERVIEW_MINUTES

/** What is left of this month's free minutes, which interviews and recordings share. */
export function freeMsLeft(app: App, companyId: string): number {
  const used = sumOf(meteredUsesOf(app, companyId), ({ freeMs }) => freeMs)
  return Math.max(0, interviewMinutesOf(app, companyId) * MINUTE - used)
}

function meteredMonth(call: OpenCall, companyId: string): MeteredUsageMonth {
  const month = call.query('month') || thisMonth()
  const uses = meteredUsesOf(call, companyId, month)
  const agentName = (id: string | null) => nameOf(call, id ?? '') ?? null
  const summary = groupsOf(uses, ({ kind, employeeId }) => ({ kind, agentId: employeeId })).map(
    ({ key, items: own }) => ({
      ...key,
      agentName: agentName(key.agentId),
      count: own.length,
      measuredMs: sumOf(own, (use) => use.measuredMs),
      freeMs: sumOf(own, (use) => use.freeMs),
      credits: unitsToCredits(billed(own)),
    }),
  )
  const items = newestFirst(uses, ({ at }) => at)
    .slice(0, LISTED_ITEMS)
    .map(({ id, at, kind, employeeId, measuredMs, rule, credits }) => ({
      id,
      createdAt: at,
      kind,
      agentName: agentName(employeeId),
      measuredMs,
      rule,
      credits: unitsToCredits(credits ?? 0),
    }))
  const quotaMinutes = interviewMinutesOf(call, companyId)
  const usedMinutes = Math.ceil(sumOf(uses, (use) => use.freeMs) / MINUTE)
  const overrideMinutes = call.db.companies.get(companyId)?.policies.interviewQuota?.monthlyMinutes ?? null
  return {
    month,
    summary,
    items,
    quota: { usedMinutes, quotaMinutes, remainingMinutes: Math.max(0, quotaMinutes - usedMinutes), overrideMinutes },
  }
}

export function phoneUsage(app: App, companyId: string): PhoneUsageSummary {
  const calls = meteredUsesOf(app, companyId).filter(({ kind }) => kind === 'phone_call')
  const seconds = (own: typeof calls) => Math.round(sumOf(own, (use) => use.measuredMs) / SECOND)
  const running = app.db.phoneCalls.by('company', companyId).filter(({ billingState }) => billingState === 'reserved')
  const callers = new Set([
    ...calls.map(({ employeeId }) => employeeId ?? ''),
    ...running.map(({ agentId }) => agentId),
  ])
  const byAgent = [...callers].map((agentId) => {
    const own = calls.filter(({ employeeId }) => (employeeId ?? '') === agentId)
    return {
      agentId,
      name: nameOf(app, agentId),
      calls: own.length,
      seconds: seconds(own),
      reservedSeconds: sumOf(running, (call) => (call.agentId === agentId ? call.reservedSeconds : 0)),
      credits: unitsToCredits(billed(own)),
    }
  })
  return {
    creditsPerMinute: CREDITS_PER_MINUTE.phone_call,
    month: thisMonth(),
    monthSeconds: seconds(calls),
    monthCredits: unitsToCredits(billed(calls)),
    wallet: walletOf(app, companyId),
    byAgent,
  }
}

export const reportRoutes = [
  asOperator('GET /admin/kovra/usage/summary', (call) => ({ rows: costRows(call) })),
  asOperator('GET /admin/kovra/usage/reconcile', reconcile),
  asOperator('GET /admin/kovra/companies/:companyId/phone/usage', (call) => ({
    summary: phoneUsage(call, companyAt(call).id),
  })),
  asOperator('GET /admin/kovra/companies/:companyId/metered', (call) => meteredMonth(call, companyAt(call).id)),
  asManager('GET /kovra/wallet/metered', (call) => meteredMonth(call, call.company.id)),

  asOperator('PUT /admin/kovra/companies/:companyId/interview-quota', (call) => {
    const company = companyAt(call)
    const [monthlyMinutes, note] = [
      call.body.optionalNumber('monthlyMinutes', 0, 1_000_000),
      call.body.optionalText('note', 500),
    ]
    if (!Number.isInteger(monthlyMinutes ?? 0)) throw invalid('monthlyMinutes must be a whole number')
    const before = interviewMinutesOf(call, company.id)
    call.db.companies.update(company, {
      policies: { ...company.policies, interviewQuota: monthlyMinutes === null ? undefined : { monthlyMinutes, note } },
    })
    audit(call, {
      kind: 'interview_quota_updated',
      companyId: company.id,
      detail: { before, after: interviewMinutesOf(call, company.id), note },
    })
  }),
]
