import type { App } from '../../app'
import { askForIncrease } from '../../billing/budgets'
import { attributionOf } from '../../billing/ledger'
import { step } from '../../employees/outcome'
import { endRun, modelCall, type RunStart, startRun } from '../../employees/runs'
import { sampleKey } from '../../files/sample-files'
import { found } from '../../http/refusal'
import { budgets, companies, conversations, workItems } from '../../seed/handles'
import { addHistory } from '../../seed/history'
import type { Examples } from '../../seed/layers'
import { at } from '../../seed/moment'
import { DAY, fromNow, HOUR, SECOND } from '../../time'
import type { WorkItemRecord } from '../records'
import { blankWorkItem, workerOf } from '../work-items'
import { addEverydayBoard, furnishLaunch } from './boards'

/** What each employee has done in the last week, and with which tool. */
const WEEK: [employeeId: string, conversationId: string, runs: number, hours: number, tool: string][] = [
  ['yan', conversations.launch, 41, 9.5, 'read_pages'],
  ['qing', conversations.launch, 28, 6, 'query_ledger'],
  ['mei', conversations.care, 63, 8, 'query_orders'],
  ['you', conversations.kilns, 16, 3, 'read_sheet'],
  ['juniper', conversations.englishGroup, 22, 4.5, 'query_stock'],
  ['tally', 'c-wholesale', 14, 2, 'query_ledger'],
]

const staff = ({ db }: App, id: string) => found(db.employees.get(id), id)

function addWeek(app: App): void {
  for (const [employeeId, conversationId, count, hours, tool] of WEEK) {
    const employee = staff(app, employeeId)
    const projectId = app.db.conversations.get(conversationId)?.projectId
    // Only finished ones: the end of a run would move any other on.
    const items = app.db.workItems
      .all()
      .filter((item) => item.ownerId === employeeId && item.projectId === projectId && item.status === 'completed')
    for (let index = count - 1; index >= 0; index--) {
      const ended = -HOUR - (index / count) * 6 * DAY
      const startedAt = fromNow(ended - (hours * HOUR) / count)
      // Some runs went into a work item, so that a cost can be followed down to one.
      const item = index % 2 === 0 && items.findLast(({ updatedAt }) => updatedAt >= fromNow(ended))
      const occasion: RunStart = item
        ? { cause: 'work_item', workItemId: item.id }
        : { cause: 'message', conversationId }
      const run = startRun(app, employee, { ...occasion, at: startedAt })
      const turn = modelCall(employee, {
        input: 11_000 + (index % 5) * 2000,
        cachedInput: 30_000,
        output: 1050 + (index % 7) * 150,
      })
      const steps = [step('tool', tool, '')]
      endRun(app, run, { status: 'completed', calls: [turn, turn], steps, at: fromNow(ended) })
    }
  }
  for (const hours of [4, 3]) {
    const start = { cause: 'message', conversationId: conversations.everyone, at: fromNow(-hours * HOUR) } as const
    const end = { status: 'failed', failureKind: 'rate-limit', at: fromNow(-hours * HOUR + 4 * SECOND) } as const
    endRun(app, startRun(app, staff(app, 'you'), start), end)
  }
}

function holdRunningWork(app: App): void {
  for (const item of app.db.workItems.all()) {
    const employee = item.status === 'running' && workerOf(app, item)
    if (employee) startRun(app, employee, { cause: 'work_item', workItemId: item.id, at: at('4m'), held: true })
  }
}

function addWorkThatWaitsForCredits(app: App): void {
  const stopped = at('2d 13:45')
  const item = app.db.workItems.put({
    ...blankWorkItem(),
    id: workItems.waitingForBudget,
    companyId: companies.songjian,
    title: '二号窑替代探头比价',
    status: 'waiting_approval',
    ownerId: 'shi',
    projectId: 'p-kiln',
    createdBy: 'gu',
    createdAt: at('2d 13:40'),
    updatedAt: stopped,
  })
  const run = startRun(app, staff(app, 'shi'), { cause: 'work_item', workItemId: item.id, at: stopped })
  const approval = askForIncrease(app, found(app.db.budgets.get(budgets.exceeded), 'Budget'), attributionOf(app, run))
  app.db.approvals.update(approval, { createdAt: stopped })
  endRun(app, run, { status: 'failed', failureKind: 'budget-exceeded', approvalId: approval.id, at: stopped })
}

const dir = (gibibytes: number, releaseRequested = false) => ({
  workDir: { employeeId: 'shi', releaseRequested, otherBytes: gibibytes * 2 ** 30 },
})

// biome-ignore format: one item a line
const backlog = (): [id: string, title: string, Partial<WorkItemRecord>][] => [
  ['wi-clay-quotes', '高白泥三家供应商比价', { status: 'running', ...dir(6.4) }],
  ['wi-box-reorder', '礼盒内衬补单', { status: 'ready', awaitsTurn: true, priority: 'urgent' }],
  ['wi-shelf-list', '棚板损耗清单', { status: 'ready', awaitsTurn: true }],
  ['wi-paper-samples', '包装纸打样记录', { status: 'completed', endedAt: at('3d 16:00'), createdBy: 'he', ...dir(14.2) }],
  ['wi-gift-costs', '礼盒成本核算', { status: 'completed', endedAt: at('6d 11:00'), projectId: 'p-gifts', ...dir(0.3, true) }],
]

/** An employee whose sessions are all taken: more work waits, and the directories of finished work fill the disk. */
function addBacklog(app: App): void {
  const employee = staff(app, 'shi')
  const { id: employeeId, companyId, policies } = employee
  const sessions = { maxParallelSessions: 2, maxActiveWorkItems: 2, priorityPolicy: 'priority' } as const
  app.db.employees.update(employee, { usualStatus: 'working', policies: { ...policies, sessions } })
  const key = sampleKey(app, companyId, 'sizes')
  for (const [id, title, more] of backlog())
    app.db.workItems.put({
      ...blankWorkItem(),
      id,
      companyId,
      title,
      status: 'ready',
      ownerId: employeeId,
      createdBy: 'gu',
      createdAt: at('7d 9:00'),
      updatedAt: more.endedAt ?? at('2d 14:00'),
      workDir: { employeeId, releaseRequested: false },
      files: more.endedAt ? [{ key, role: 'result', addedBy: employeeId, addedAt: more.endedAt }] : [],
      ...more,
    })
  startRun(app, employee, { cause: 'work_item', workItemId: 'wi-clay-quotes', at: at('4m'), held: true })
}

export const examples: Examples = {
  base(app) {
    addWeek(app)
    holdRunningWork(app)
    addWorkThatWaitsForCredits(app)
    furnishLaunch(app)
  },
  history(app) {
    addHistory(app)
    addEverydayBoard(app)
  },
  crowd: addBacklog,
}
