import type { CallScene, InterviewState, SceneRequirements } from '@/core/api/live/interviews'
import { isCallOngoing } from '@/core/rules/live/live-call'
import { requireUsable } from '../company/access'
import { employeeOf } from '../company/participants'
import { conflict, found } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { ownCall, visibleCall } from '../live/routes'
import { refreshCard } from '../live/views'
import { askForDraft, makeWorkItem } from './drafts'
import { interviewOf, showOnCard } from './interviews'
import { editNotes, requireVersion } from './notes'

/** One's own, once it is over and until a later call carries it on. */
function finishedInterview(call: Call) {
  const record = ownCall(call)
  const interview = interviewOf(call, record)
  if (isCallOngoing(record)) throw conflict('The call has not ended', 'not_ended')
  if (record.continuedBy) throw conflict('A later call has carried this one on', 'continued')
  return { record, interview }
}

export const interviewRoutes = [
  inCompany('GET /kovra/live/calls/:id/scene', (call): CallScene => {
    const { id, scene, resumedFrom = null, continuedBy = null } = visibleCall(call)
    const { notes = null, draft = null, workItemId } = call.db.interviews.get(id) ?? {}
    const workItem = workItemId ? { id: workItemId } : null
    return { scene, state: notes, requirements: draft, workItem, resumedFrom, continuedBy }
  }),

  inCompany('PUT /kovra/live/calls/:id/scene/notes', (call): { state: InterviewState } => {
    const edited = editNotes(call, finishedInterview(call).interview, call.body)
    showOnCard(call, edited)
    return { state: edited.notes }
  }),

  inCompany('POST /kovra/live/calls/:id/requirements', (call): { requirements: SceneRequirements } => ({
    requirements: askForDraft(call, finishedInterview(call).interview),
  })),

  inCompany('POST /kovra/live/calls/:id/work-item', (call): { workItem: { id: string } } => {
    const { record, interview } = finishedInterview(call)
    const { draft } = interview.draft
    if (interview.workItemId) return { workItem: { id: interview.workItemId } }
    requireVersion(interview, call.body)
    if (draft?.cardVersion !== interview.notes.version) throw conflict('The draft is not ready', 'not_ready')
    requireUsable(call, found(employeeOf(call, record.companyId, record.agentId), 'Employee').id)
    const id = makeWorkItem(call, interview, record, draft)
    refreshCard(call, record)
    return { workItem: { id } }
  }),
]
