import type { RequirementContent } from '@/core/api/live/requirements'
import { INTERVIEW_SCENE } from '@/core/rules/live/live-call'
import { DEFAULT_PACK_ID } from '@/core/rules/live/notes'
import type { App } from '../app'
import { found } from '../http/refusal'
import { addTurn, blankCall } from '../live/calls'
import { cardOf } from '../live/views'
import { appendMessage } from '../messaging/post'
import { addChats, direct, type Line } from '../seed/chat'
import { companies, conversations, employees, people, requirements } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { MINUTE } from '../time'
import { deliver } from './deliveries'
import { blankInterview, failDraft, writeDraft } from './drafts'
import { mergeInto, splitOff } from './edits'
import { carryOn, showOnCard } from './interviews'
import { readMaterial, storeMaterial, transcribe } from './materials'
import { blankNotes, stepsLeft, takeNotes } from './notes'
import type { InterviewRecord, RequirementRecord } from './records'
import { fieldsOfSaid, outlineOf, type Said } from './scripts'
import { contentOf, createRequirement, takeStatement, writeVersion } from './versions'

const [lin, zhou, he] = [people.owner.id, people.admin.id, people.member.id]

/** A requirement, and the things that happen to it. */
function story(app: App, id: string, title: string, more?: Partial<RequirementRecord>) {
  const { ownerId } = createRequirement(app, {
    id,
    title,
    companyId: companies.songjian,
    ownerId: lin,
    updatedAt: at('12d 9:00'),
    ...more,
  })
  const record = () => found(app.db.requirements.get(id), id)

  function change(when: Moment, kind: 'interview' | 'manual', by: string, edit: (content: RequirementContent) => void) {
    const content = contentOf(app, record())
    edit(content)
    writeVersion(app, record(), content, { kind, by, at: at(when) })
  }

  const told = (when: Moment, by: string, lines: [quote: string, ...Said[]][]) =>
    change(when, 'interview', by, (content) => {
      for (const [quote, ...notes] of lines) {
        const source = { kind: 'call', callId: '', seq: null, speakerId: by, quote, at: at(when) } as const
        for (const said of notes) takeStatement(content, { block: said[0], fields: fieldsOfSaid(said), source, by })
      }
    })
  const confirm = () => app.db.requirements.update(record(), { confirmedVersion: record().currentVersion })

  return {
    record,
    change,
    told,
    confirm,
    interview: (when: Moment) =>
      told(
        when,
        ownerId,
        outlineOf(app, record(), record().packId).steps.map(([, , quote, ...notes]) => [quote, ...notes]),
      ),
    deliver: (when: Moment) => deliver(app, confirm(), record().currentVersion, ownerId, at(when)),
    material: (when: Moment, name: string, mime: string, size = 0) =>
      storeMaterial(app, record(), { name, mime, size, addedBy: ownerId, createdAt: at(when) }),
  }
}

function addReconciling(app: App): void {
  const reconcile = story(app, requirements.redelivered, '每月底核对银行流水', { participantIds: [lin, zhou] })
  reconcile.interview('11d 10:00')
  reconcile.deliver('10d 15:00')
  readMaterial(app, reconcile.material('6d 11:00', '对账说明.pdf', 'application/pdf'), at('6d 11:01'))
  reconcile.change('5d 16:20', 'manual', zhou, (content) => {
    const source = { kind: 'manual', by: zhou, at: at('5d 16:20') } as const
    const said: Said = ['acceptance', '上月流水已导出', '对账完成', '每笔差额都有说明']
    content.rules = content.rules.map((rule, index) =>
      index === 1 ? { ...rule, text: '超过 200 元当天告诉店长', sources: [...rule.sources, source] } : rule,
    )
    content.exceptions.pop()
    takeStatement(content, { block: 'acceptance', fields: fieldsOfSaid(said), source, by: zhou })
  })
  reconcile.deliver('4d 9:30')
}

function addReturns(app: App): void {
  const returns = story(app, requirements.disputed, '破损补发与退货', {
    participantIds: [lin, zhou, people.kilnMaster.id],
  })
  returns.told('8d 14:00', lin, [
    ['客人发来照片，我们核对订单再补发。', ['flow', '客人发来破损照片'], ['flow', '核对订单，安排补发']],
    ['七天以内都管。', ['rules', '签收七天内的破损都补发']],
    ['卖完了就全额退。', ['exceptions', '同款已售完', '全额退款']],
  ])
  returns.confirm()
  returns.told('3d 10:30', zhou, [['先问客人要不要换一款。', ['exceptions', '同款已售完', '换同价的另一款']]])
  returns.told('2d 17:00', people.kilnMaster.id, [['下一窑就能补上。', ['exceptions', '同款已售完', '等下一窑再补发']]])
  readMaterial(app, returns.material('1d 9:10', '售后登记表.pdf', 'application/pdf'), at('1d 9:11'))
  readMaterial(app, returns.material('1d 9:20', 'fail-旧版售后流程.pdf', 'application/pdf'))
  returns.material('1d 9:30', '破损照片.zip', 'application/zip')
  transcribe.run(app, returns.material('3h', '售后周会.mp3', 'audio/mpeg', 4_000_000))
}

function addKiln(app: App): void {
  const kiln = story(app, requirements.ofAdmin, '窑位排期', { ownerId: zhou })
  const glazes = story(app, 'req-glazes', '试釉登记', { ownerId: zhou })
  kiln.told('7d 10:00', zhou, [
    ['周一收齐下周要烧的，按交期排。', ['flow', '周一收齐下周的烧制需求'], ['rules', '按交期先后排窑位']],
    ['泥料少于两袋就订。', ['rules', '泥料少于两袋时补货']],
  ])
  glazes.told('7d 15:00', zhou, [['每窑都留一层给试片。', ['rules', '每窑留一层放试片']]])
  splitOff(app, kiln.record(), [contentOf(app, kiln.record()).rules[1]?.id ?? ''], '泥料补货', zhou)
  mergeInto(app, kiln.record(), glazes.record(), zhou)
  kiln.confirm()
}

/** An interview whose draft failed, one that was carried on, and one that can be. The chat holds files to add to a requirement. */
function addInterviews(app: App): void {
  const [companyId, agentId] = [companies.songjian, employees.care.id]
  const files: Line = ['14d 9:30', lin, '访谈前先把这几份给你。', { files: ['ringTest', 'handbook', 'printMaster'] }]
  addChats(app, companyId, [direct(conversations.withInterviewer, [lin, agentId], [files])])
  const chat = found(app.db.conversations.get(conversations.withInterviewer), 'Chat')

  function hold(when: Moment, resumeFrom?: string): InterviewRecord {
    const times = { startedAt: at(when), connectedAt: at(when), endedAt: at(when), durationMs: 6 * MINUTE }
    const parties = { companyId, agentId, conversationId: chat.id, startedBy: lin }
    const over = { scene: INTERVIEW_SCENE, state: 'ended', endReason: 'hangup' } as const
    const call = app.db.liveCalls.put({ ...blankCall(), ...times, ...parties, ...over })
    let interview = app.db.interviews.put(
      resumeFrom ? carryOn(app, call, resumeFrom) : blankInterview(call, blankNotes(app, call, DEFAULT_PACK_ID, null)),
    )
    for (const [, question, answer] of stepsLeft(app, interview).slice(0, 2)) {
      addTurn(app, call, { speaker: 'agent', text: question, at: at(when) })
      interview = takeNotes(app, interview, addTurn(app, call, { speaker: 'user', text: answer, at: at(when) }))
    }
    app.db.liveCalls.update(call, {
      messageId: appendMessage(app, chat, { ...cardOf(app, call), createdAt: at(when) }).id,
    })
    showOnCard(app, interview)
    return app.db.interviews.update(interview, { draft: { ...interview.draft, status: 'pending' } })
  }
  failDraft(app, hold('14d 10:00'), 'timeout')
  writeDraft.run(app, hold('12d 10:00', hold('13d 10:00').id))
}

export const examples: Examples = {
  base(app) {
    addReconciling(app)
    const orders = story(app, requirements.delivered, '批发订单录入', {
      packId: 'order-entry',
      participantIds: [lin, he],
    })
    orders.interview('9d 14:00')
    orders.deliver('9d 17:00')
    addReturns(app)
    addKiln(app)
    story(app, requirements.empty, '采购申请审核')
  },
  history: addInterviews,
  harbor(app) {
    const english = { companyId: companies.harbor, ownerId: people.englishOwner.id }
    const wholesale = story(app, requirements.english, 'Entering wholesale orders', {
      ...english,
      packId: 'order-entry',
    })
    wholesale.interview('6d 10:00')
    wholesale.deliver('5d 9:00')
    const books = story(app, 'req-books', 'Reconciling the bank statement', {
      ...english,
      participantIds: [people.englishOwner.id, people.englishAdmin.id],
    })
    books.interview('3d 11:00')
    books.told('2d 15:00', people.englishAdmin.id, [
      ['I ring the bank at once.', ['exceptions', 'a payment is over three days late', 'ring the bank']],
    ])
    readMaterial(app, books.material('1d 9:00', 'month-end-checklist.pdf', 'application/pdf'), at('1d 9:01'))
  },
}
