// A task that an employee takes off a call becomes a work item, and then follows that item.
import type { WorkItemStatus } from '@/core/api/work/work-items'
import { HANDOFF_UNDO_MAX_MS } from '@/core/rules/live/call-handoffs'
import type { App } from '../app'
import { employeeOf } from '../company/participants'
import type { RunRecord } from '../employees/records'
import { newId } from '../ids'
import { job, later } from '../jobs'
import { openTo } from '../messaging/access'
import { postMessage } from '../messaging/post'
import { cut } from '../messaging/views'
import { fromNow } from '../time'
import { createWorkItem } from '../work/work-items'
import { tell } from './lines'
import { inTurn, phrasesOf } from './phrases'
import type { CallHandoffRecord, LiveCallRecord } from './records'
import { handoffsOf, refreshCard, toHandoff } from './views'

const RESULT_CHARS = 400

function save(app: App, handoff: CallHandoffRecord): CallHandoffRecord {
  tell(app, { id: handoff.callId }, { type: 'handoff', ...toHandoff(app.db.callHandoffs.put(handoff)) })
  refreshCard(app, { id: handoff.callId })
  return handoff
}

export function proposeHandoff(app: App, call: LiveCallRecord, { automatic }: { automatic: boolean }): void {
  const handoff = save(app, {
    id: newId('ho-'),
    companyId: call.companyId,
    callId: call.id,
    ...inTurn(phrasesOf(app, call.companyId).tasks, handoffsOf(app, call).length),
    state: 'proposed',
    workItem: null,
    autoConfirmAt: automatic ? fromNow(HANDOFF_UNDO_MAX_MS * app.settings.pace) : undefined,
  })
  if (automatic) later(app, confirmByItself, handoff, HANDOFF_UNDO_MAX_MS)
}

export function settleHandoff(app: App, handoff: CallHandoffRecord, confirmed: boolean): CallHandoffRecord {
  const { autoConfirmAt, ...answered } = handoff
  const { companyId, callId, title, details: description } = handoff
  const call = app.db.liveCalls.get(callId)
  if (!confirmed) return save(app, { ...answered, state: 'cancelled' })
  if (!call || !employeeOf(app, companyId, call.agentId)) return save(app, { ...answered, state: 'failed' })
  const { id } = createWorkItem(app, {
    companyId,
    title,
    description,
    createdBy: call.startedBy,
    ownerId: call.agentId,
    projectId: app.db.conversations.get(call.conversationId)?.projectId,
    source: { type: 'live_call', id: callId, conversationId: call.conversationId },
  })
  return save(app, { ...answered, state: 'confirmed', workItem: { id } })
}

/** It also goes through after the call: the person was told that it is handed over, and didn't undo it. */
export const confirmByItself = job('call.confirm-handoff', 'callHandoffs', (app, handoff) => {
  if (handoff.state === 'proposed') settleHandoff(app, handoff, true)
})

/** The call shows a result as plain text. */
function resultOf(markdown: string) {
  const whole = markdown.replaceAll('**', '').replace(/\n{2,}/g, '\n')
  const text = cut(whole, RESULT_CHARS)
  return { text, truncated: text !== whole }
}

const OUTCOMES: Partial<Record<WorkItemStatus, Pick<CallHandoffRecord, 'state' | 'needsYou'>>> = {
  reviewing: { state: 'done' },
  completed: { state: 'done' },
  waiting_input: { state: 'done', needsYou: true },
  waiting_approval: { state: 'done', needsYou: true },
  blocked: { state: 'failed' },
  cancelled: { state: 'failed' },
}

export function followWork(app: App, run: RunRecord): void {
  const item = app.db.workItems.get(run.workItemId)
  const call = item?.source?.type === 'live_call' && app.db.liveCalls.get(item.source.id)
  const handoff = call && handoffsOf(app, call).find(({ workItem }) => workItem?.id === item.id)
  const outcome = item && OUTCOMES[item.status]
  if (!handoff || !outcome) return

  const text = run.status === 'completed' && run.steps.findLast(({ kind }) => kind === 'message')?.text
  const result = text ? resultOf(text) : undefined
  save(app, { ...handoff, needsYou: undefined, ...outcome, result })
  const conversation = openTo(app, call.conversationId, call.agentId)
  if (!text || !conversation) return
  const body = `${phrasesOf(app, call.companyId).finished(handoff.title)}\n\n${text}`
  postMessage(app, conversation, { authorId: call.agentId, body })
}
