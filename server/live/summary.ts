import type { CallSummary } from '@/core/api/live/live-calls'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { job, later } from '../jobs'
import { SECOND } from '../time'
import { phrasesOf } from './phrases'
import type { LiveCallRecord } from './records'
import { handoffsOf, refreshCard, turnsOf } from './views'

export const blankSummary = (status: CallSummary['status']): CallSummary => ({
  status,
  summary: null,
  points: [],
  commitments: [],
  open: [],
})

/** Nothing is understood: the points are the employee's first answers, and what is open is what it didn't find. */
export function summaryOf(app: App, call: LiveCallRecord): CallSummary {
  const turns = turnsOf(app, call)
  const said = turns.filter(({ kind }) => kind !== 'note')
  const answers = said.filter(({ speaker, text }, index) => speaker === 'agent' && index > 0 && !text.endsWith('…'))
  const tasks = handoffsOf(app, call).filter(({ workItem }) => workItem)
  const [person = '', employee = ''] = [nameOf(app, call.startedBy), nameOf(app, call.agentId)]
  return {
    status: 'ready',
    summary: phrasesOf(app, call.companyId).summary(person, employee, said.length, tasks.length),
    points: [...new Set(answers.map(({ text }) => text))].slice(0, 4),
    commitments: tasks.map(({ title }) => ({ who: 'agent', what: title })),
    open: [...new Set(turns.filter(({ kind }) => kind === 'note').map(({ text }) => text))],
  }
}

export const writeSummary = job('call.summary', 'liveCalls', (app, call) => {
  app.db.liveCalls.update(call, { summary: summaryOf(app, call) })
  refreshCard(app, call)
})

export function askForSummary(app: App, call: LiveCallRecord): CallSummary {
  later(app, writeSummary, call, 5 * SECOND)
  return app.db.liveCalls.update(call, { summary: blankSummary('pending') }).summary
}
