import { MENTION_PATTERN } from '@/core/text/mentions'
import type { App } from '../app'
import { employeeOf } from '../company/participants'
import type { Call } from '../http/route'
import { newId } from '../ids'
import { cut, messagesOf } from '../messaging/views'
import type { ConversationRecord, EmployeeRecord, MessageRecord, TurnRecord } from '../store/records'
import { perform } from './performance'
import { playbookOf } from './playbook'
import { mayUse, requireAddressable } from './scope'
import type { Script } from './script'

const turnsOf = ({ db }: App, { companyId, employeeId, conversationId }: TurnRecord) =>
  db.turns
    .by('company', companyId)
    .filter((turn) => turn.employeeId === employeeId && turn.conversationId === conversationId)

function scriptFor(app: App, employee: EmployeeRecord, turn: TurnRecord): Script {
  const playbook = playbookOf(app, turn.companyId)
  if (app.db.computers.get(employee.config.computerId)?.status === 'offline') return playbook.offline
  const asked = turn.prompt.replace(MENTION_PATTERN, '')
  const own = playbook.trades[employee.trade]
  const recent = messagesOf(app, { id: turn.conversationId }).slice(-200)
  const answers = recent.filter(({ authorId, kind }) => authorId === employee.id && kind === 'text').length
  const script = playbook.onRequest.find(([words]) => words.test(asked))?.[1] ?? own[answers % own.length] ?? own[0]
  const gist = asked.replace(/[\s`*_~[\]<>|#]+/g, ' ').trim() || '…'
  return { ...script, text: script.text?.replace('{ask}', () => (gist.length > 40 ? `${cut(gist, 40)}…` : gist)) }
}

/** An employee answers one message after the other in each conversation. */
function startIfFirst(app: App, turn: TurnRecord): void {
  const employee = app.db.employees.get(turn.employeeId)
  if (!employee || turnsOf(app, turn)[0]?.id !== turn.id) return
  perform(app, turn, scriptFor(app, employee, turn))
    .then(() => {
      const [next] = turnsOf(app, turn)
      if (next) startIfFirst(app, next)
    })
    .catch(app.reportFault)
}

/** The turn is stored with what caused it, so that a restart in between doesn't leave a question unanswered. */
export function wakeEmployee(
  app: App,
  { id, companyId }: ConversationRecord,
  employeeId: string,
  prompt: string,
): void {
  const turn = app.db.turns.put({ id: newId('m-'), companyId, conversationId: id, employeeId, prompt })
  app.store.afterSave(() => startIfFirst(app, turn))
}

export function resumeTurns(app: App, turns: TurnRecord[]): void {
  for (const turn of turns) startIfFirst(app, turn)
}

/** In a direct chat an employee answers everything, elsewhere only when it is mentioned. */
export function askEmployees(call: Call, conversation: ConversationRecord, message: MessageRecord): void {
  const mentioned = [...message.body.matchAll(MENTION_PATTERN)].map(([, id]) => id)
  for (const id of conversation.members) {
    const employee = employeeOf(call, conversation.companyId, id)
    if (!employee) continue
    const addressed = conversation.kind === 'direct' || mentioned.includes(id)
    if (addressed) requireAddressable(call, id)
    if (addressed || (mentioned.includes('all') && mayUse(call.member, employee)))
      wakeEmployee(call, conversation, id, message.body)
  }
}
