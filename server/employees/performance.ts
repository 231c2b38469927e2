import type { RealtimeEvent } from '@/core/api/events'
import type { App } from '../app'
import { sampleKey } from '../files/sample-files'
import { audienceOf, isReadOnly } from '../messaging/access'
import { pollDraft } from '../messaging/polls'
import { type MessageDraft, postMessage, systemRow } from '../messaging/post'
import { lastSequence } from '../messaging/views'
import { now, SECOND } from '../time'
import type { TurnRecord } from './records'
import type { Script } from './script'

export interface Rhythm {
  pieces: number
  gapMs: number
}

function piecesOf(text: string, count: number): string[] {
  const characters = [...text]
  const size = Math.ceil(characters.length / count)
  return Array.from({ length: Math.ceil(characters.length / size) }, (_, index) =>
    characters.slice(index * size, (index + 1) * size).join(''),
  )
}

/** Looks the conversation up at every step: people may leave it, and it may be archived, while the employee writes. */
function stage(app: App, { conversationId, employeeId }: TurnRecord) {
  const current = () => app.db.conversations.get(conversationId)
  return {
    show(event: RealtimeEvent): void {
      const conversation = current()
      if (conversation) app.hub.emit(audienceOf(app, conversation), event)
    },
    post(draft: Omit<MessageDraft, 'authorId'>): void {
      const conversation = current()
      if (!conversation?.members.includes(employeeId) || isReadOnly(app, conversation)) return
      app.store.write(() => postMessage(app, conversation, { ...draft, authorId: employeeId }))
    },
  }
}

function closingMessages(
  app: App,
  turn: TurnRecord,
  { text, files = [], poll, failure }: Script,
): Omit<MessageDraft, 'authorId'>[] {
  if (failure) {
    const { text, ...details } = failure
    return [systemRow(turn.employeeId, { kind: 'notice', noticeKind: 'byoa_engine_failed', text, failure: details })]
  }
  const answer = { id: turn.id, body: text, fileKeys: files.map((sample) => sampleKey(app, turn.companyId, sample)) }
  return poll ? [answer, pollDraft({ ...poll, mode: 'single', expiresInMinutes: 60 })] : [answer]
}

/** Thinks, works, writes in pieces, and stores the answer together with the end of the turn. */
export async function perform(app: App, turn: TurnRecord, script: Script, rhythm?: Rhythm): Promise<void> {
  const { id: messageId, companyId, conversationId, employeeId } = turn
  const startedAt = Date.now()
  const employee = app.db.employees.get(employeeId)
  if (!employee) return
  const { show, post } = stage(app, turn)
  const pause = (milliseconds: number) => app.timers.wait(milliseconds * app.settings.pace)
  const typing = { type: 'typing', conversationId, agentId: employeeId } as const

  app.presence.setEmployee(employee, 'thinking')
  await pause(400)
  show({ ...typing, done: false, activityLabel: script.activity })
  await pause((script.seconds ?? 1) * SECOND)
  const toolId = `${messageId}-tool`
  // A turn that a restart cut short begins again, and may have used its tool already.
  if (script.tool && !app.db.messages.get(toolId)) {
    post({ id: toolId, kind: 'tool', tool: script.tool })
    show({ ...typing, done: false, activityLabel: script.activity })
    await pause(600)
  }

  const text = script.text ?? ''
  const writing = { type: 'message.delta', conversationId, messageId, authorId: employeeId } as const
  const sequence = () => lastSequence(app, { id: conversationId }) + 1
  for (const delta of piecesOf(text, rhythm?.pieces ?? Math.min(20, Math.max(5, text.length / 6)))) {
    show({ ...writing, delta, done: false, sequence: sequence() })
    await (rhythm ? app.timers.wait(rhythm.gapMs) : pause(110))
  }

  const last = sequence()
  app.store.write(() => {
    for (const draft of closingMessages(app, turn, script)) post(draft)
    app.db.turns.remove(turn)
    const seconds = (Date.now() - startedAt) / SECOND
    const run = {
      id: messageId,
      companyId,
      employeeId,
      conversationId,
      activity: script.activity,
      seconds,
      endedAt: now(),
    }
    if (app.db.companies.get(companyId)) app.db.runs.put({ ...run, failed: Boolean(script.failure) })
    if (text) show({ ...writing, delta: '', done: true, sequence: last })
    show({ ...typing, done: true })
  })
  const stillOwes = app.db.turns.by('company', companyId).some((other) => other.employeeId === employeeId)
  if (!stillOwes) app.presence.setEmployee(employee, employee.usualStatus)
}
