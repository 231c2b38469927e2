// Every employee of a conversation speaks once; then a decision is recorded.
import type { ConveneEntry, ConveneNews, ConveneSession } from '@/core/api/live/convene'
import type { App } from '../app'
import { mayUse } from '../company/access'
import { employeeOf, nameOf } from '../company/participants'
import { outcomeOf } from '../employees/outcome'
import { endRun, startRun } from '../employees/runs'
import { refused } from '../http/refusal'
import { inCompany, recordOf } from '../http/route'
import { newId } from '../ids'
import { job, later } from '../jobs'
import { audienceOf, isReadOnly, myConversation, writable } from '../messaging/access'
import { postMessage } from '../messaging/post'
import { now, SECOND } from '../time'
import { inTurn, phrasesOf } from './phrases'
import type { ConveneRecord } from './records'

const toSession = ({ companyId, entries, speakerIds, ...session }: ConveneRecord): ConveneSession => session

const liveConveneOf = ({ db }: App, conversationId: string) =>
  db.convenes.by('conversation', conversationId).find(({ state }) => state === 'live')

function announce(app: App, convene: ConveneRecord, news: ConveneNews): void {
  const conversation = app.db.conversations.get(convene.conversation_id)
  if (conversation) app.hub.emit(audienceOf(app, conversation), { type: 'convene', ...news })
}

function addEntry(app: App, convene: ConveneRecord, entry: Omit<ConveneEntry, 'id' | 'createdAt'>): void {
  const data = { id: newId('said-'), createdAt: now(), ...entry }
  app.db.convenes.update(convene, { entries: [...convene.entries, data] })
  announce(app, convene, { kind: 'transcript', sessionId: convene.id, data })
}

/** A turn is a run: an employee whose computer is off, or whom nobody pays, says nothing. */
function speak(app: App, convene: ConveneRecord, speakerId: string): void {
  const employee = employeeOf(app, convene.companyId, speakerId)
  const run = employee && startRun(app, employee, { cause: 'convene', conversationId: convene.conversation_id })
  if (!employee || run?.status !== 'running') return
  const text = inTurn(phrasesOf(app, convene.companyId).statements, convene.entries.length)(convene.title)
  endRun(app, run, outcomeOf(employee, convene.title, { activity: convene.title, text }))
  addEntry(app, convene, { authorId: speakerId, kind: 'speech', body: text })
}

export const nextTurn = job('convene.next-turn', 'convenes', (app, convene) => {
  const [speakerId, ...speakerIds] = convene.speakerIds
  const last = convene.entries.at(-1)
  if (speakerId) speak(app, app.db.convenes.update(convene, { speakerIds }), speakerId)
  else if (last?.kind === 'speech') {
    const names = [...new Set(convene.entries.flatMap(({ authorId }) => nameOf(app, authorId) ?? []))]
    const decision = phrasesOf(app, convene.companyId).decision(convene.title, names)
    addEntry(app, convene, { authorId: last.authorId, kind: 'decision', body: decision.body, decision })
    const conversation = app.db.conversations.get(convene.conversation_id)
    const body = `**${decision.headline}**\n\n${decision.body}`
    if (conversation && !isReadOnly(app, conversation))
      postMessage(app, conversation, { authorId: last.authorId, body })
  } else {
    app.db.convenes.update(convene, { state: 'ended' })
    return announce(app, convene, { kind: 'ended', sessionId: convene.id })
  }
  // The page leaves the transcript when the convene ends, so the decision stands there a while too.
  later(app, nextTurn, convene, (speakerId ? 3 : 10) * SECOND)
})

export const conveneRoutes = [
  inCompany('POST /conversations/:id/convene', (call): ConveneSession => {
    const { id, companyId, members } = writable(call, myConversation(call))
    const speakerIds = members.filter((memberId) => {
      const employee = employeeOf(call, companyId, memberId)
      return employee && mayUse(call, call.member, employee)
    })
    if (speakerIds.length === 0) throw refused('nobody_to_ask')
    const running = liveConveneOf(call, id)
    const convene =
      running ??
      call.db.convenes.put({
        id: newId('convene-'),
        companyId,
        conversation_id: id,
        title: call.body.text('topic', 200),
        state: 'live',
        started_at: now(),
        entries: [],
        speakerIds,
      })
    if (!running) announce(call, convene, { kind: 'started', sessionId: convene.id, data: toSession(convene) })
    later(call, nextTurn, convene, 2 * SECOND)
    return toSession(convene)
  }),

  inCompany('GET /conversations/:id/convene', (call): ConveneSession | null => {
    const convene = liveConveneOf(call, myConversation(call).id)
    return convene ? toSession(convene) : null
  }),

  inCompany('GET /convene/:id/transcript', (call): ConveneEntry[] => {
    const convene = recordOf(call, call.db.convenes, 'Convene')
    myConversation(call, convene.conversation_id)
    return convene.entries
  }),
]
