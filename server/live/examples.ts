import type { LiveEndReason } from '@/core/api/live/live-calls'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { found } from '../http/refusal'
import { appendMessage, createConversation } from '../messaging/post'
import type { ConversationRecord } from '../messaging/records'
import { calls, companies, conversations, employees, people, voices } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { SECOND } from '../time'
import { addTurn, blankCall, closeRecord } from './calls'
import { inTurn, phrasesOf } from './phrases'
import type { LiveCallRecord, VoiceRecord } from './records'
import { blankSummary, summaryOf } from './summary'
import { cardOf, refreshCard } from './views'

const VOICES: [id: string, name: string, VoiceRecord['gender'], description: string, Partial<VoiceRecord>?][] = [
  [voices.warm, '清和', 'female', '温和、清楚，适合接待和客服'],
  ['voice-songtao', '松涛', 'male', '沉稳、不急，适合汇报和对账'],
  ['voice-xiyu', '溪语', 'neutral', '轻快、自然，适合日常沟通', { engineId: 'duplex' }],
  [voices.withoutSample, '远山', 'male', '低沉，适合念较长的内容', { sample: null }],
  [
    voices.disabled,
    '晚晴',
    'female',
    '旧版音色',
    { enabled: false, engineVoiceId: 'zh_female_wanqing_conversation_2024_legacy' },
  ],
]

function addVoices({ db }: App): void {
  for (const [sortOrder, [id, name, gender, description, more]] of VOICES.entries()) {
    const engine = { engineId: 'cascade', engineVoiceId: id.replace('voice-', `zh_${gender}_`) }
    db.voices.put({ id, name, gender, description, ...engine, enabled: true, sortOrder, sample: 'spoken', ...more })
  }
  db.employees.update(employees.writer, { voiceId: voices.warm })
  db.employees.update(employees.gated, { voiceId: voices.disabled })
}

const after = (time: string, seconds: number) => new Date(Date.parse(time) + seconds * SECOND).toISOString()

/** The lines take turns, the employee's first. */
function addCall(app: App, chat: ConversationRecord, when: Moment, lines: string[], more?: Partial<LiveCallRecord>) {
  const [startedBy = '', agentId = ''] = chat.members
  const call = app.db.liveCalls.put({
    ...blankCall(),
    companyId: chat.companyId,
    conversationId: chat.id,
    startedBy,
    agentId,
    state: 'active',
    startedAt: at(when),
    connectedAt: lines.length ? at(when) : null,
    ...more,
  })
  for (const [index, text] of lines.entries())
    addTurn(app, call, { speaker: index % 2 ? 'user' : 'agent', text, at: after(call.startedAt, index * 4) })
  return call
}

function smallTalk(app: App, { companyId, members }: ConversationRecord, count: number): string[] {
  const { greeting, exchanges } = phrasesOf(app, companyId)
  return Array.from({ length: count }, (_, index) => {
    if (index === 0) return greeting(nameOf(app, members[1] ?? '') ?? '')
    return inTurn(exchanges, (index - 1) >> 1)[index % 2 ? 'heard' : 'answer']
  })
}

function addCard(app: App, chat: ConversationRecord, call: LiveCallRecord): void {
  const { id: messageId } = appendMessage(app, chat, { ...cardOf(app, call), createdAt: call.startedAt })
  app.db.liveCalls.update(call, { messageId })
}

const TONE_TALK = [
  '你好，我是阿砚。今天想一起看看什么事？',
  '聊聊详情页的语气，现在读着有点像广告。',
  '是哪几句让你有这个感觉？',
  '“匠心臻品”“极致体验”这种，我们平时不这么说话。',
  '明白。那就先说手感和用法，再说工艺。',
  '对，像在店里跟客人介绍那样。',
  '釉色有深浅差别，要不要直接写出来？',
  '要写，手作的本来就每件不一样。',
  '每件写多长合适？',
  '不超过 120 字，手机上一屏能看完。',
  '好。我先改青釉盖碗这一页，给你看过再改其他的。',
  '可以。包邮的说法还没定，先别动。',
  '记下了，包邮那一句等你确认。',
  '好，就这样。',
]

/** Its card stands among the chat's own examples. */
function addToneCall(app: App): void {
  const chat = found(app.db.conversations.get(conversations.withWriter), 'Chat')
  const card = app.db.messages.by('conversation', chat.id).find(({ body }) => body.includes(calls.past))
  const startedAt = at('2d 15:10')
  addCall(app, chat, '2d 15:10', TONE_TALK, {
    id: calls.past,
    messageId: card?.id,
    state: 'ended',
    endReason: 'hangup',
    endedAt: after(startedAt, 252),
    durationMs: 252 * SECOND,
    summary: {
      status: 'ready',
      summary: '定下了详情页的语气：像在店里介绍那样说话，先写手感和用法，不用广告词。',
      points: ['不用“匠心臻品”一类的词', '先说手感和用法，再说工艺', '每件不超过 120 字'],
      commitments: [
        { who: 'agent', what: '先改青釉盖碗一页，确认后再改其他页' },
        { who: 'user', what: '包邮的说法先不要动' },
      ],
      open: ['包邮怎么写还没定'],
    },
  })
}

function addOpenCall(app: App): void {
  const members = [people.photographer.id, employees.bookkeeper.id]
  const chat = createConversation(app, { companyId: companies.songjian, kind: 'direct', members, createdAt: at('4m') })
  addCard(app, chat, addCall(app, chat, '4m', smallTalk(app, chat, 3), { id: calls.open, held: true }))
}

function addConvene({ db }: App): void {
  const said = (when: Moment, authorId: string, body: string) =>
    ({ id: `said-${when}`, authorId, kind: 'speech', body, createdAt: at(when) }) as const
  const decision = { headline: '周四上午十点上架', body: '十二件一起上；青釉盖碗限量 80 件，售完转预订。' }
  db.convenes.put({
    id: 'convene-launch',
    companyId: companies.songjian,
    conversation_id: conversations.launch,
    title: '春茶器上新',
    flair: '定上架时间',
    state: 'live',
    started_at: at('6m'),
    speakerIds: [employees.bookkeeper.id, employees.writer.id],
    entries: [
      said('5m', 'yan', '十二页详情都写完了，只差青釉盖碗的主图，周三能补上。'),
      said('4m', 'qing', '成本核过了，毛利都在五成以上。盖碗只有 80 件现货，建议写明限量。'),
      { ...said('3m', 'yan', decision.body), kind: 'decision', decision },
    ],
  })
}

function addPastCall(app: App, chat: ConversationRecord, when: Moment, lines: number, reason: LiveEndReason) {
  const call = addCall(app, chat, when, smallTalk(app, chat, lines))
  const ended = closeRecord(app, call, reason, after(call.startedAt, lines * 4))
  return lines ? app.db.liveCalls.update(ended, { summary: summaryOf(app, ended) }) : ended
}

const LAB_ENDS: LiveEndReason[] = ['hangup', 'agent_hangup', 'hangup', 'idle', 'engine_failed', 'client_gone']

function addLabCalls(app: App): void {
  const members = [people.labOwner.id, 'lab-bench']
  const chat = createConversation(app, { companyId: companies.lab, kind: 'direct', members, createdAt: at('25d 9:00') })
  for (let days = 24; days > 0; days--) {
    const lines = days === 1 ? 130 : (days % 7) * 3
    const call = addPastCall(app, chat, `${days}d 10:00`, lines, LAB_ENDS[days % LAB_ENDS.length] ?? 'hangup')
    addCard(app, chat, call)
    if (days === 2) app.db.liveCalls.update(call, { summary: { ...blankSummary('failed'), error: 'timeout' } })
    if (days !== 3) continue
    const task = { companyId: chat.companyId, callId: call.id, details: '' }
    const done = { ...task, state: 'done' } as const
    app.db.callHandoffs.put({ ...done, id: 'ho-1', title: '天青釉 1 号试片', workItem: { id: 'wi-lab-1' } })
    app.db.callHandoffs.put({
      ...done,
      id: 'ho-2',
      title: '月白釉 2 号试片',
      workItem: { id: 'wi-lab-2' },
      needsYou: true,
    })
    app.db.callHandoffs.put({ ...task, id: 'ho-3', title: '重配柿红釉', state: 'failed', workItem: null })
    refreshCard(app, call)
  }
}

export const examples: Examples = {
  base(app) {
    addVoices(app)
    addToneCall(app)
    addOpenCall(app)
    addConvene(app)
  },
  harbor(app) {
    const chat = found(app.db.conversations.get(conversations.englishWithEmployee), 'Chat')
    addPastCall(app, chat, '9d 11:20', 7, 'hangup')
  },
  crowd: addLabCalls,
}
