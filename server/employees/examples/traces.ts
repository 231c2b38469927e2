import type { App } from '../../app'
import type { ModelCall } from '../../billing/records'
import { companies } from '../../seed/handles'
import { DAY, fromNow, SECOND } from '../../time'
import { outcomeOf, step } from '../outcome'
import { endRun, type Outcome, startRun } from '../runs'
import { TRIAGE_PURPOSE } from '../traces'

const triage = (input: number): ModelCall => ({
  kind: 'model',
  purpose: TRIAGE_PURPOSE,
  category: 'collab_assist',
  model: 'kovra-lite',
  status: 'ok',
  tokens: { input, cachedInput: 1800, output: 24 },
  latencyMs: 420,
})

/** The runs behind the last two days of the example chats: who was woken by each message, and who let it pass. */
export function addTraces(app: App): void {
  const { db } = app
  const chats = [companies.songjian, companies.harbor].flatMap((id) => db.conversations.by('company', id))
  for (const { id: conversationId, members } of chats) {
    const messages = db.messages
      .by('conversation', conversationId)
      .filter(({ kind, createdAt }) => kind === 'text' && createdAt > fromNow(-2 * DAY))
      .slice(-8)
    messages.forEach((asked, index) => {
      if (!db.users.get(asked.authorId)) return
      const answer = messages[index + 1]
      for (const employee of members.flatMap((id) => db.employees.get(id) ?? []).slice(0, 2)) {
        const answers = answer?.authorId === employee.id
        const at = answers ? new Date(Date.parse(answer.createdAt) - 9 * SECOND).toISOString() : asked.createdAt
        const run = startRun(app, employee, {
          cause: 'message',
          conversationId,
          messageId: asked.id,
          at,
          steps: [{ ...step('input', '', asked.body), at }],
        })
        const outcome: Outcome = answers
          ? outcomeOf(employee, asked.body, { activity: '', text: answer.body })
          : { status: 'skipped' }
        const calls = [triage(300 + asked.body.length), ...(outcome.calls ?? [])]
        const ended = answers ? answer.createdAt : new Date(Date.parse(at) + 420).toISOString()
        endRun(app, run, { ...outcome, calls, at: ended })
      }
    })
  }
}
