import type { App } from '../app'
import { charge } from '../billing/ledger'
import { metered } from '../billing/prices'
import type { ModelCall } from '../billing/records'
import { audit } from '../company/audit'
import { step } from '../employees/outcome'
import type { EmployeeRecord } from '../employees/records'
import { endRun, modelCall, type Outcome, startRun } from '../employees/runs'
import { TRIAGE_PURPOSE } from '../employees/traces'
import { found } from '../http/refusal'
import { DAY, fromNow, MINUTE, SECOND } from '../time'
import { companies, conversations } from './handles'

const [NEWEST_DAY, OLDEST_DAY] = [8, 90]

/** Who worked, how often, for which projects, and from and until how many days ago. */
const WORK: [employeeId: string, runs: number, projectIds: (string | null)[], from?: number, until?: number][] = [
  ['yan', 190, ['p-spring', 'p-spring', 'p-gifts', null]],
  ['mei', 220, ['p-care', 'p-care', null]],
  ['qing', 120, ['p-spring', 'p-gifts', null]],
  ['guan', 80, [null]],
  ['shi', 70, ['p-spring', 'p-kiln']],
  ['you', 60, ['p-kiln']],
  ['zhu', 40, ['p-spring', 'p-gifts']],
  ['ledger', 30, [null]],
  ['mo', 30, [null], OLDEST_DAY, 42],
  ['juniper', 90, ['p-menu', null], 55],
  ['tally', 60, [null], 55],
]

const FAILURE_KINDS = ['rate-limit', 'rate-limit', 'transport', 'context-overflow', 'authentication', 'egress-refused']

/** The same sequence at every first start (Park and Miller's generator). */
function dice() {
  let state = 20_240_229
  function next(): number {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
  const between = (least: number, most: number) => Math.floor(least + next() * (most - least + 1))
  return {
    between,
    chance: (share: number) => next() < share,
    pick: <Item>(items: readonly Item[]) => items[between(0, items.length - 1)],
    /** Milliseconds before now, oldest first. They leave an hour, so that a run ends on a day of history too. */
    times: (count: number, from = OLDEST_DAY, until = NEWEST_DAY) =>
      Array.from({ length: count }, () => between(until * DAY + 60 * MINUTE, from * DAY)).sort((a, b) => b - a),
  }
}

type Dice = ReturnType<typeof dice>

function outcomeFor(employee: EmployeeRecord, { between, chance, pick }: Dice): Outcome {
  const turn = () =>
    modelCall(employee, {
      input: between(12_000, 100_000),
      cachedInput: between(40_000, 240_000),
      output: between(200, 4000),
    })
  const triage: ModelCall = {
    ...modelCall(employee, { input: between(600, 2400), cachedInput: 900, output: between(8, 40) }),
    purpose: TRIAGE_PURPOSE,
    category: 'collab_assist',
    model: 'kovra-lite',
  }
  if (chance(0.06)) return { status: 'skipped', calls: [triage] }
  if (chance(0.02)) return { status: 'cancelled', calls: [{ ...turn(), estimated: true }] }
  if (chance(0.02)) return { status: 'completed', calls: [{ ...turn(), tokens: null }] }
  if (chance(0.05)) {
    const failureKind = pick(FAILURE_KINDS)
    const status = failureKind === 'rate-limit' ? 'rate_limited' : 'failed'
    return { status: 'failed', failureKind, calls: [{ ...turn(), status, tokens: null }] }
  }
  const before = chance(0.2) ? [triage] : []
  const after = chance(0.04) ? [{ ...turn(), purpose: 'compaction' }] : []
  const turns = [turn(), ...(chance(0.2) ? [turn()] : [])]
  const steps = turns.slice(1).map(() => step('tool', 'read_sheet', ''))
  return { status: 'completed', calls: [...before, ...turns, ...after], steps }
}

function addRuns(app: App, random: Dice): void {
  for (const [employeeId, count, projectIds, from, until] of WORK) {
    const employee = found(app.db.employees.get(employeeId), employeeId)
    for (const ago of random.times(count, from, until)) {
      const cause = random.chance(0.15) ? 'calendar' : 'message'
      const run = startRun(app, employee, { cause, projectId: random.pick(projectIds) ?? null, at: fromNow(-ago) })
      const outcome = outcomeFor(employee, random)
      const seconds = outcome.status === 'completed' ? random.between(20, 900) : random.between(1, 30)
      endRun(app, run, { ...outcome, at: fromNow(seconds * SECOND - ago) })
    }
  }
}

function addMinutes(app: App, { times, between, chance, pick }: Dice): void {
  for (const ago of times(30)) {
    const use = metered('live_call', between(4, 600) * SECOND, { failed: chance(0.1) })
    charge(app, { companyId: companies.songjian, employeeId: pick(['yan', 'guan', 'qing']), at: fromNow(-ago), ...use })
  }
}

/** Looks into what employees hold and say, which leave nothing behind but their line in the log. */
function addLooks(app: App, { times, pick }: Dice): void {
  const lookInto = (conversationId: string) => ({
    kind: 'agent_chat_oversight_viewed',
    objectId: conversationId,
    detail: { conversationId, title: app.db.conversations.get(conversationId)?.title },
  })
  const looks = [
    lookInto(conversations.care),
    lookInto(conversations.kilns),
    { kind: 'memory_viewed_beyond_source', objectId: 'yan', detail: { agentId: 'yan', path: 'people/lin/tone.md' } },
  ]
  for (const ago of times(56)) {
    const look = found(pick(looks), 'Look')
    audit(app, {
      ...look,
      companyId: companies.songjian,
      actorId: pick(['lin', 'zhou']),
      forCompany: true,
      at: fromNow(-ago),
    })
  }
  for (const ago of times(8, 55)) {
    const look = { ...lookInto('c-wholesale'), companyId: companies.harbor, actorId: 'maya' }
    audit(app, { ...look, forCompany: true, at: fromNow(-ago) })
  }
}

/** All of it lies before this billing period, so it changes no balance and no budget. */
export function addHistory(app: App): void {
  const random = dice()
  addRuns(app, random)
  addMinutes(app, random)
  addLooks(app, random)
}
