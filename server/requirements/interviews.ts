// The kinds of call that employees offer: the interview, and two that differ from a free call only in their greeting.
import type { ServerMessage } from '@/core/api/live/call-wire'
import type { ResumableCall } from '@/core/api/live/live-calls'
import { STEWARD_BLUEPRINT_ID } from '@/core/rules/company/seats'
import { INTERVIEW_SCENE } from '@/core/rules/live/live-call'
import { DEFAULT_PACK_ID, topicLengthError } from '@/core/rules/live/notes'
import { collapseSpaces, stringOrEmpty } from '@/core/rules/values'
import type { App } from '../app'
import { freeMsLeft } from '../billing/reports'
import { flagsOf } from '../company/flags'
import { employeeOf } from '../company/participants'
import type { EmployeeRecord } from '../employees/records'
import { Body } from '../http/body'
import { conflict, found, invalid, Refusal } from '../http/refusal'
import type { Call } from '../http/route'
import { quoteOf } from '../live/billing'
import { tell } from '../live/lines'
import type { LiveCallRecord } from '../live/records'
import type { SceneKind } from '../live/scenes'
import { refreshCard } from '../live/views'
import { maySee } from './access'
import { askForDraft, blankInterview, writeDraft } from './drafts'
import { blankNotes, carriedOn, editNotes, stepsLeft, takeNotes } from './notes'
import type { InterviewRecord, RequirementRecord } from './records'
import { packsOf, scriptOf } from './scripts'
import { createRequirement } from './versions'

export const interviewOf = ({ db }: App, { id }: { id: string }) => found(db.interviews.get(id), 'Interview')

/** The steward has no trade to be interviewed about. */
const offersScenes = ({ blueprint }: EmployeeRecord) => blueprint?.id !== STEWARD_BLUEPRINT_ID

/** The person's last interview in this chat, until it is carried on or has become a work item. */
function resumableOf(call: Call, agentId: string, conversationId: string): ResumableCall | null {
  const last = call.db.liveCalls
    .by('conversation', conversationId)
    .filter((each) => each.scene === INTERVIEW_SCENE && each.agentId === agentId && each.startedBy === call.user.id)
    .findLast(({ connectedAt }) => connectedAt)
  const interview = call.db.interviews.get(last?.id)
  if (!last?.endedAt || last.continuedBy || !interview || interview.workItemId) return null
  const { pack, topic, rules, exceptions, open, covered, todo } = interview.notes
  const lists = Object.entries({ rules, exceptions, open, covered, todo })
  const counts = Object.fromEntries(lists.map(([name, list]) => [name, list.length])) as ResumableCall['counts']
  return { callId: last.id, endedAt: last.endedAt, pack, topic, counts }
}

/** The call's record repeats what its card shows of the interview. */
export function showOnCard(app: App, { id, notes }: InterviewRecord): void {
  const { pack, topic } = notes
  const shown = app.db.liveCalls.get(id)
  if (shown?.pack && (shown.topic ?? null) === topic) return
  app.db.liveCalls.update({ id }, { pack: { id: pack.id, label: pack.label }, topic: topic ?? undefined })
  refreshCard(app, { id })
}

export function carryOn(app: App, record: LiveCallRecord, resumedFrom: string): InterviewRecord {
  // A draft that is still owed comes first, or both calls would write the same notes into the requirement.
  writeDraft.run(app, interviewOf(app, { id: resumedFrom }))
  const { notes, draft, requirementId, written } = interviewOf(app, { id: resumedFrom })
  const blank = blankInterview(record, carriedOn(notes))
  refreshCard(app, app.db.liveCalls.update({ id: resumedFrom }, { continuedBy: record.id }))
  app.db.liveCalls.update(record, { resumedFrom })
  return { ...blank, requirementId, written, draft: { ...blank.draft, document: draft.document } }
}

const unavailable = () => conflict('This interview cannot be held', 'scene_unavailable')

function requirementFor(call: Call, options: Body, packId: string, topic: string): RequirementRecord | null {
  const [id, improveId] = [options.optionalText('requirementId'), options.optionalText('improveAgentId')]
  if (!id && !improveId && !options.has('newRequirement')) return null
  const [companyId, ownerId] = [call.company.id, call.user.id]
  const improved = improveId ? employeeOf(call, companyId, improveId) : null
  if (!flagsOf(call, companyId).kovra_requirements || (improveId && !improved)) throw unavailable()
  const title = topic || (improved ? scriptOf(call, improved).improve(improved.name) : '')
  if (!id) return createRequirement(call, { companyId, ownerId, packId, title })
  const requirement = call.db.requirements.get(id)
  if (requirement?.companyId !== companyId || requirement.archived || !maySee(call, requirement)) throw unavailable()
  return call.db.requirements.update(requirement, {
    participantIds: [...new Set([...requirement.participantIds, ownerId])],
  })
}

function beginAfresh(call: Call, record: LiveCallRecord, options: Body): InterviewRecord {
  const [packId, topic] = [options.optionalText('pack') ?? DEFAULT_PACK_ID, collapseSpaces(options.rawText('topic'))]
  if (!packsOf(call, record).some(({ id }) => id === packId)) throw unavailable()
  if (topicLengthError(topic)) throw invalid('The topic is too long')
  const requirement = requirementFor(call, options, packId, topic)
  const notes = blankNotes(call, record, requirement?.packId ?? packId, (requirement?.title ?? topic) || null)
  return { ...blankInterview(record, notes), requirementId: requirement?.id ?? null }
}

const sceneMessage = ({ notes }: InterviewRecord, ack: string | null = null): ServerMessage => ({
  type: 'scene',
  scene: INTERVIEW_SCENE,
  state: notes,
  ack,
})

function publish(app: App, interview: InterviewRecord, ack?: string): void {
  tell(app, interview, sceneMessage(interview, ack))
  showOnCard(app, interview)
}

const interview: SceneKind = {
  id: INTERVIEW_SCENE,
  freeMs: freeMsLeft,

  offer(call, employee, conversation) {
    if (!offersScenes(employee)) return null
    const [label, description] = scriptOf(call, employee).scenes.interview
    return {
      id: INTERVIEW_SCENE,
      label,
      description,
      packs: packsOf(call, employee),
      resumable: resumableOf(call, employee.id, conversation.id),
      requirements: flagsOf(call, employee.companyId).kovra_requirements || undefined,
    }
  },

  quote(app, companyId) {
    if (freeMsLeft(app, companyId) > 0) return { allowed: true, mode: 'interview_free', lowBalance: false }
    const paid = quoteOf(app, companyId, null)
    return paid.allowed ? paid : { ...paid, code: 'interview_quota_exhausted' }
  },

  begin(call, record, options) {
    const resumeFrom = options.optionalText('resumeFrom')
    if (resumeFrom && resumeFrom !== resumableOf(call, record.agentId, record.conversationId)?.callId)
      throw conflict('That interview cannot be carried on', 'resume_unavailable')
    const begun = resumeFrom ? carryOn(call, record, resumeFrom) : beginAfresh(call, record, options)
    const { id, title = '' } = call.db.requirements.get(begun.requirementId) ?? {}
    if (id) call.db.liveCalls.update(record, { requirement: { id, title, version: null, summary: null } })
    showOnCard(call, call.db.interviews.put(begun))
  },

  messages: (app, record) => [sceneMessage(interviewOf(app, record))],

  greeting(app, record) {
    const [script, [step]] = [scriptOf(app, record), stepsLeft(app, interviewOf(app, record))]
    return step ? script.greeting(step[1]) : script.allAsked
  },

  exchange(app, record) {
    const [script, [step, next]] = [scriptOf(app, record), stepsLeft(app, interviewOf(app, record))]
    return { heard: step?.[2] ?? script.nothingMore, answer: next?.[1] ?? script.allAsked }
  },

  heard: (app, record, turn) => publish(app, takeNotes(app, interviewOf(app, record), turn)),

  edit(app, record, message) {
    const editId = stringOrEmpty(message.editId)
    try {
      publish(app, editNotes(app, interviewOf(app, record), new Body(message)), editId)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      publish(app, interviewOf(app, record))
      tell(app, record, { type: 'error', code: error.code ?? 'invalid_notes', message: error.message, editId })
    }
  },

  end(app, record) {
    if (record.connectedAt) askForDraft(app, interviewOf(app, record))
    // A call that nobody picked up has carried nothing on.
    else if (record.resumedFrom)
      refreshCard(app, app.db.liveCalls.update({ id: record.resumedFrom }, { continuedBy: undefined }))
  },
}

const plainScene = (id: 'rehearsal' | 'briefing'): SceneKind => ({
  id,
  offer(call, employee) {
    const { scenes, rehearsals } = scriptOf(call, employee)
    const packs = Object.entries(id === 'rehearsal' ? rehearsals : {}).map(([id, label]) => ({ id, label, version: 1 }))
    const [label, description] = scenes[id]
    return offersScenes(employee) ? { id, label, description, packs, resumable: null } : null
  },
  greeting: (app, record) => scriptOf(app, record).scenes[id][2],
})

export const scenes = [interview, plainScene('rehearsal'), plainScene('briefing')]
