import type { RealtimeEvent } from '@/core/api/events'
import { clamp, lookUp } from '@/core/rules/values'
import type { App } from '../app'
import { isExhausted, periodOf } from '../billing/wallet'
import { sampleKey } from '../files/sample-files'
import { Hook } from '../hooks'
import { audienceOf, openTo } from '../messaging/access'
import { pollDraft } from '../messaging/polls'
import { type MessageDraft, postMessage, systemRow } from '../messaging/post'
import { lastSequence } from '../messaging/views'
import { SECOND } from '../time'
import { outcomeOf, step } from './outcome'
import { playbookOf } from './playbook'
import type { EmployeeRecord, TurnRecord } from './records'
import { endRun, startRun } from './runs'
import type { Script } from './script'

/** Runs in the write that stores a turn's last message. */
export const onTurnEnded = new Hook<(app: App, turn: TurnRecord) => void>()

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
  return {
    show(event: RealtimeEvent): void {
      const conversation = app.db.conversations.get(conversationId)
      if (conversation) app.hub.emit(audienceOf(app, conversation), event)
    },
    post(draft: Omit<MessageDraft, 'authorId'>): void {
      const conversation = openTo(app, conversationId, employeeId)
      if (conversation) app.store.write(() => postMessage(app, conversation, { ...draft, authorId: employeeId }))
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
    const known = { hint: text, ...details }
    return [systemRow(turn.employeeId, { kind: 'notice', noticeKind: 'byoa_engine_failed', text, failure: known })]
  }
  if (!text && !poll && files.length === 0) return []
  const answer = { id: turn.id, body: text, fileKeys: files.map((sample) => sampleKey(app, turn.companyId, sample)) }
  return poll ? [answer, pollDraft({ ...poll, mode: 'single', expiresInMinutes: 60 })] : [answer]
}

/** The run has the turn's id, so a turn that a restart cut short goes on with the run that it had. */
function begin(app: App, employee: EmployeeRecord, turn: TurnRecord, intended: Script): Script {
  const { id, cause, conversationId, messageId, prompt } = turn
  const { activity } = intended
  const start = { id, cause, conversationId, messageId, activity, steps: [step('input', activity, prompt)] }
  const run = app.db.runs.get(id) ?? app.store.write(() => startRun(app, employee, start))
  return lookUp(playbookOf(app, turn.companyId).refusals, run.failureKind) ?? intended
}

function walletNotice(app: App, { id, companyId, employeeId }: TurnRecord): MessageDraft[] {
  const tookCredits = app.db.usage.by('run', id).some(({ credits }) => credits)
  if (!tookCredits || !isExhausted(app, companyId)) return []
  const noticeKind = `wallet-exhausted:${periodOf(app, companyId).start}`
  return [systemRow(employeeId, { kind: 'notice', noticeKind, text: playbookOf(app, companyId).walletEmpty })]
}

/** Thinks, works, writes in pieces, and stores the answer together with the end of the turn and of its run. */
export async function perform(app: App, turn: TurnRecord, intended: Script, rhythm?: Rhythm): Promise<void> {
  const { id: messageId, companyId, conversationId, employeeId } = turn
  const employee = app.db.employees.get(employeeId)
  if (!employee) return
  const script = begin(app, employee, turn, intended)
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
  for (const delta of piecesOf(text, rhythm?.pieces ?? clamp(text.length / 6, 5, 20))) {
    show({ ...writing, delta, done: false, sequence: sequence() })
    await (rhythm ? app.timers.wait(rhythm.gapMs) : pause(110))
  }

  const last = sequence()
  app.store.write(() => {
    endRun(app, turn, outcomeOf(employee, turn.prompt, script))
    // A run that somebody has stopped in the meantime leaves no answer.
    const stopped = app.db.runs.get(turn.id)?.status === 'cancelled'
    if (!stopped) for (const draft of [...closingMessages(app, turn, script), ...walletNotice(app, turn)]) post(draft)
    if (!stopped) script.afterwards?.()
    app.db.turns.remove(turn)
    onTurnEnded.run(app, turn)
    if (text) show({ ...writing, delta: '', done: true, sequence: last })
    show({ ...typing, done: true })
  })
  const stillOwes = app.db.turns.by('company', companyId).some((other) => other.employeeId === employeeId)
  if (!stillOwes) app.presence.setEmployee(employee, (app.db.employees.get(employeeId) ?? employee).usualStatus)
}
