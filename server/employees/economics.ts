// What waking employees costs, computed from runs, their lines in the ledger and the messages around them.
import type { ModelPrice, TriageEconomics, WakeEconomics } from '@/core/api/employees/observability'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { MODEL_PRICES, YUAN_PER_DOLLAR } from '../billing/prices'
import type { ModelCall } from '../billing/records'
import { nameOf } from '../company/participants'
import type { MessageRecord } from '../messaging/records'
import { fromNow, HOUR, MINUTE, newestFirst } from '../time'
import type { RunRecord } from './records'
import { dollarsOf, modelCallsOf, TRIAGE_PURPOSE } from './traces'

const ANSWER_WINDOW_MS = 10 * MINUTE
const RECENT_TRIAGES = 30
const KINDS = ['group', 'direct'] as const
const BINS = [
  ['0', 0, 0],
  ['1', 1, 1],
  ['2', 2, 2],
  ['3-5', 3, 5],
  ['6+', 6, Infinity],
] as const

const share = (part: number, whole: number) => (whole ? part / whole : 0)
const turnsIn = (app: App, run: RunRecord) =>
  modelCallsOf(app, run).filter(({ purpose, tokens }) => purpose !== TRIAGE_PURPOSE && tokens)

function listPrice(model: string, role?: ModelPrice['role']): ModelPrice[] {
  const price = MODEL_PRICES.get(model)
  const dollars = (yuan: number) => Number((yuan / YUAN_PER_DOLLAR).toFixed(3))
  return price
    ? [
        {
          model,
          role,
          inPer1M: dollars(price.input),
          cachedInPer1M: dollars(price.cachedInput),
          outPer1M: dollars(price.output),
          estimated: true,
        },
      ]
    : []
}

function figuresOf(app: App, runs: RunRecord[]) {
  const triages = runs.flatMap((run) =>
    modelCallsOf(app, run)
      .filter(({ purpose }) => purpose === TRIAGE_PURPOSE)
      .map((call) => ({ call, run, skipped: run.status === 'skipped' })),
  )
  const woken = runs.map((run) => turnsIn(app, run)).filter((calls) => calls.length > 0)
  const calls = woken.flat()
  const cached = sumOf(calls, ({ tokens }) => tokens?.cachedInput ?? 0)
  const skipCount = triages.filter(({ skipped }) => skipped).length
  const triageCostUsd = sumOf(triages, ({ call }) => dollarsOf(call))
  const avgTurnCostUsd = share(sumOf(calls, dollarsOf), woken.length)
  const turnCacheHitRate = share(cached, cached + sumOf(calls, ({ tokens }) => tokens?.input ?? 0))
  return {
    triages,
    woken,
    sums: { triageCount: triages.length, skipCount, triageCostUsd, avgTurnCostUsd, turnCacheHitRate },
  }
}

export function triageEconomicsOf(app: App, runs: RunRecord[]): TriageEconomics {
  const {
    triages,
    woken,
    sums: { skipCount, ...sums },
  } = figuresOf(app, runs)
  const perAgent = [...new Set(runs.map(({ employeeId }) => employeeId))].map((agentId) => {
    const { sums } = figuresOf(
      app,
      runs.filter(({ employeeId }) => employeeId === agentId),
    )
    return {
      ...sums,
      agentId,
      agentName: nameOf(app, agentId) ?? agentId,
      estimatedNetSavingsUsd: sums.skipCount * sums.avgTurnCostUsd - sums.triageCostUsd,
    }
  })
  const estimatedAvoidedUsd = sumOf(perAgent, (each) => each.skipCount * each.avgTurnCostUsd)
  const pricesOf = (calls: ModelCall[], role: ModelPrice['role']) =>
    [...new Set(calls.map(({ model }) => model))].flatMap((model) => listPrice(model, role))
  return {
    ...sums,
    triageMeasuredCount: triages.filter(({ call }) => call.tokens).length,
    triageSkipCount: skipCount,
    triageWakeCount: triages.length - skipCount,
    triageOverheadUsd: sumOf(triages, ({ call, skipped }) => (skipped ? 0 : dollarsOf(call))),
    triageInputTokens: sumOf(triages, ({ call }) => call.tokens?.input ?? 0),
    turnCount: woken.length,
    estimatedAvoidedUsd,
    estimatedNetSavingsUsd: estimatedAvoidedUsd - sums.triageCostUsd,
    byoaShare: share(woken.filter(([call]) => call?.payer === 'customer').length, woken.length),
    costEstimated: true,
    unitPrices: [
      ...pricesOf(
        triages.map(({ call }) => call),
        'triage',
      ),
      ...pricesOf(woken.flat(), 'turn'),
    ],
    priceTable: [...MODEL_PRICES.keys()].flatMap((model) => listPrice(model)),
    perAgent: perAgent.filter(({ triageCount }) => triageCount > 0),
    recent: newestFirst(triages, ({ call }) => call.at)
      .slice(0, RECENT_TRIAGES)
      .map(({ call, run, skipped }) => {
        const agent = perAgent.find(({ agentId }) => agentId === run.employeeId)
        const costUsd = dollarsOf(call)
        return {
          id: call.id,
          createdAt: call.at,
          agentName: agent?.agentName ?? '',
          actionable: !skipped,
          source: run.cause,
          measured: call.tokens !== null,
          costUsd,
          inputTokens: call.tokens?.input ?? 0,
          cachedInputTokens: call.tokens?.cachedInput ?? 0,
          estSavingUsd: skipped && agent?.avgTurnCostUsd ? agent.avgTurnCostUsd - costUsd : null,
          reason: run.summary,
        }
      }),
  }
}

function isSilent({ db }: App, { conversationId, employeeId, startedAt }: RunRecord): boolean {
  const answersIt = ({ authorId, createdAt }: MessageRecord) =>
    authorId === employeeId &&
    createdAt >= startedAt &&
    Date.parse(createdAt) - Date.parse(startedAt) <= ANSWER_WINDOW_MS
  return !db.messages.by('conversation', conversationId ?? '').some(answersIt)
}

/** The fan-out is the whole room's, whichever employee's runs are given. */
export function wakeEconomicsOf(app: App, companyId: string, runs: RunRecord[], sinceHours: number): WakeEconomics {
  const { db } = app
  const since = fromNow(-sinceHours * HOUR)
  const wakes = runs.filter((run) => turnsIn(app, run).length > 0)
  const caused = db.runs
    .by('company', companyId)
    .filter((run) => run.messageId && run.startedAt >= since && turnsIn(app, run).length > 0)
  const buckets = KINDS.map((conversationKind) => {
    const own = wakes.filter(({ conversationId }) => db.conversations.get(conversationId)?.kind === conversationKind)
    const silent = own.filter((run) => isSilent(app, run))
    const silentSpendUsd = sumOf(
      silent.flatMap((run) => turnsIn(app, run)),
      dollarsOf,
    )
    return {
      conversationKind,
      runs: own.length,
      silentRuns: silent.length,
      silentRate: share(silent.length, own.length),
      silentSpendUsd,
    }
  })
  const turnsPerMessage = KINDS.flatMap((conversationKind) => {
    const counts = db.conversations
      .by('company', companyId)
      .filter(({ kind, members }) => kind === conversationKind && members.some((id) => db.employees.get(id)))
      .flatMap(({ id }) => db.messages.by('conversation', id))
      .filter(({ kind, authorId, createdAt }) => kind !== 'system' && createdAt >= since && db.users.get(authorId))
      .map(({ id }) => caused.filter(({ messageId }) => messageId === id).length)
      .sort((a, b) => a - b)
    const [messages, turns] = [counts.length, sumOf(counts, Number)]
    const medianTurns = ((counts[(messages - 1) >> 1] ?? 0) + (counts[messages >> 1] ?? 0)) / 2
    const hist = BINS.map(([turns, low, high]) => ({
      turns,
      messages: counts.filter((count) => count >= low && count <= high).length,
    }))
    return messages ? { conversationKind, messages, turns, avgTurns: turns / messages, medianTurns, hist } : []
  })
  return { sinceHours, costEstimated: true, buckets, turnsPerMessage }
}
