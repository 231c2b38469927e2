import type { WorkItemStatus } from '@/core/api/work/work-items'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { columnKindOf } from '@/core/rules/work/work-items'
import type { App } from '../../app'
import { endRun, startRun } from '../../employees/runs'
import { sampleKey } from '../../files/sample-files'
import type { SampleName } from '../../files/samples/samples'
import { found } from '../../http/refusal'
import { companies, computers, workItems } from '../../seed/handles'
import { at } from '../../seed/moment'
import type { CardRecord, WorkFileRecord } from '../records'
import { blankWorkItem } from '../work-items'

const companyId = companies.songjian

export function furnishLaunch(app: App): void {
  const { db } = app
  const file = (sample: SampleName, role: WorkFileRecord['role'], addedBy: string, addedAt: string) => ({
    key: sampleKey(app, companyId, sample),
    role,
    addedBy,
    addedAt,
  })
  for (const [id, days] of [
    ['card-kyusu-price', 0],
    ['card-side-light', -1],
    ['card-presale-text', 2],
    ['card-copy', -4],
  ] as const)
    db.cards.update({ id }, { dueOn: beijingDate(days) })
  const description = '运费只写“满 199 元包邮”，偏远地区放文末。口吻看 doc_tone，改价先问 @林晓'
  db.cards.update({ id: 'card-shipping-note' }, { description, mentions: ['lin'] })
  const thread = { agentId: 'yan', agentName: '阿砚', computerId: computers.desk, workdir: '~/work/shipping-note' }
  db.workItems.update(
    { id: workItems.running },
    {
      description: '十二件详情页的运费说明改成同一句话，偏远地区单独写在文末。',
      priority: 'high',
      workDir: { employeeId: 'yan', releaseRequested: false },
      files: [
        file('sizes', 'input', 'chen', at('1d 16:32')),
        file('kyusu', 'result', 'yan', at('3h')),
        file('differences', 'result', 'yan', at('46m')),
      ],
      threads: [
        {
          ...thread,
          id: 'thread-check',
          threadId: 'check-pages',
          status: 'running',
          title: '逐页核对运费说明',
          summary: '已核 9 页，松烟急须还没有定价。',
          updatedAt: at('4m'),
        },
        {
          ...thread,
          id: 'thread-draft',
          threadId: 'draft-note',
          status: 'completed',
          title: '起草统一说明',
          updatedAt: at('46m'),
        },
      ],
    },
  )
  db.workItems.update(
    { id: 'wi-copy' },
    {
      workDir: { employeeId: 'yan', releaseRequested: false },
      files: [file('gaiwan', 'result', 'yan', at('4d 9:12'))],
    },
  )
}

type Example = [id: string, title: string, assigneeId: string | null, WorkItemStatus | null, more?: Partial<CardRecord>]

// biome-ignore format: one card a line
const everyday = (): Example[] => [
  ['live-stream', '开售当天要不要加一场直播？@周然 @陈嘉禾', null, null, { mentions: ['zhou', 'chen'] }],
  ['agenda', '排好下周的议程', 'he', null, { dueOn: beijingDate(3), description: '并入 doc_minutes，上架进度看 board-launch' }],
  ['tea-room', '茶室的灯换成暖光', 'gu', null, { columnId: 'board-weekly-later', dueOn: beijingDate(-6) }],
  ['reply-tone', '售后回复的口吻定稿', 'mei', 'waiting_input'],
  ['old-photos', '旧图库按器型归档', 'zhu', 'running'],
  ['channel-report', '三个渠道的月度对比', 'qing', 'blocked'],
  ['member-day', '会员日的方案', 'yan', 'paused', { columnId: 'board-weekly-doing' }],
  ['market-stall', '五月市集的摊位', 'chen', 'cancelled'],
]

/** A member's own board, with the states that the others lack. */
export function addEverydayBoard(app: App): void {
  const { db } = app
  const made = { companyId, createdBy: 'he', createdAt: at('9d 9:00'), updatedAt: at('2d 11:00') }
  const kinds = [
    ['todo', 'Todo'],
    ['doing', 'Doing'],
    ['done', 'Done'],
    [null, '以后再说'],
  ] as const
  const columns = kinds.map(([kind, title], position) => ({
    id: `board-weekly-${kind ?? 'later'}`,
    title,
    kind,
    position,
  }))
  const board = db.boards.put({
    ...made,
    id: 'board-weekly',
    title: '周会待办',
    description: null,
    projectId: null,
    columns,
  })
  db.boards.put({ ...board, id: 'board-gifts', title: '礼盒交付', projectId: 'p-gifts' })

  for (const [position, [name, title, assigneeId, status, more]] of everyday().entries()) {
    const item =
      status && db.workItems.put({ ...blankWorkItem(), ...made, id: `wi-${name}`, title, status, ownerId: assigneeId })
    const place = {
      boardId: board.id,
      columnId: `board-weekly-${(status && columnKindOf(status)) ?? 'todo'}`,
      position,
    }
    const blank = { description: null, dueOn: null, mentions: [], comments: [] }
    db.cards.put({
      ...made,
      ...place,
      ...blank,
      id: `card-${name}`,
      title,
      assigneeId,
      workItemId: item?.id ?? null,
      ...more,
    })
  }
  const question = { text: '称呼客人用“您”还是“你”？', askedBy: 'mei', askedAt: at('50m'), answerVia: 'card' } as const
  db.workItems.update({ id: 'wi-reply-tone' }, { question })
  db.workItems.update({ id: 'wi-member-day' }, { paused: { at: made.updatedAt, resumesTo: 'running' } })
  db.workItems.update({ id: 'wi-market-stall' }, { endedAt: made.updatedAt })
  const start = (employeeId: string, workItemId: string) =>
    startRun(app, found(db.employees.get(employeeId), employeeId), {
      cause: 'work_item',
      workItemId,
      at: at('9d 10:00'),
      held: true,
    })
  // Its computer is offline, so this run never confirms a stop.
  start('zhu', 'wi-old-photos')
  endRun(app, start('qing', 'wi-channel-report'), { status: 'failed', failureKind: 'orphaned', at: at('9d 10:05') })
  db.workItems.update(found(db.workItems.get('wi-channel-report'), 'Work item'), {
    workDir: { employeeId: 'qing', releaseRequested: false },
  })
}
