import type { Project, ProjectLinks } from '@/core/api/work/projects'
import {
  PROJECT_DESCRIPTION_MAX,
  PROJECT_NAME_MAX,
  WORKSPACE_LIMITS,
  WORKSPACE_PROVIDERS,
} from '@/core/rules/work/projects'
import { requireUsable } from '../company/access'
import { flagsOf, requireFlag } from '../company/flags'
import { isParticipant, requireWorking } from '../company/participants'
import { projectAudience } from '../company/project-access'
import { documentsOf } from '../documents/documents'
import { createOnce } from '../http/once'
import { conflict, found, invalid, Refusal, refused } from '../http/refusal'
import { asManager, type Call, inCompany } from '../http/route'
import { newId } from '../ids'
import { requireActiveProject } from '../messaging/access'
import { everyoneIn } from '../realtime/hub'
import { now } from '../time'
import { announceBoard, boardsOf } from './boards'
import { cardsOn } from './cards'
import { managesProject, membersShown, projectOf, sharedEventsOf } from './projects'
import type { ProjectRecord } from './records'

const COLORS = ['#3F7568', '#A4623C', '#3E6D94', '#96566A', '#6F5C90', '#7A7340']

function managed(call: Call, code?: string): ProjectRecord {
  const project = projectOf(call)
  if (!managesProject(call, project)) throw refused('lead_or_manager_only', [], code)
  return project
}

function editable(call: Call, code?: string): ProjectRecord {
  const project = managed(call, code)
  requireActiveProject(call, project.id)
  return project
}

/** Those who lose sight of the project hear of it one last time, or its boards would stay on their screens. */
function changing(call: Call, { id: projectId, companyId }: ProjectRecord, change: () => void): void {
  const audience = () => projectAudience(call, { companyId, projectId }).members
  const { boards, cards, workItems } = call.db
  const boardIds = () => [
    ...boards.by('company', companyId).flatMap((each) => (each.projectId === projectId ? each.id : [])),
    ...cards
      .by('company', companyId)
      .flatMap((each) => (workItems.get(each.workItemId)?.projectId === projectId ? each.boardId : [])),
  ]
  const events = () => call.db.events.by('company', companyId).filter((each) => each.projectId === projectId)
  const [heardBefore, boardsBefore, eventsBefore] = [audience(), boardIds(), events()]
  change()
  const members = [...new Set([...heardBefore, ...audience()])]
  for (const boardId of new Set(['', ...boardsBefore, ...boardIds()]))
    call.hub.emit({ companyId, members }, { type: 'board.changed', kind: 'board.updated', boardId })
  for (const { id: eventId, isPrivate, assigneeId } of new Set([...eventsBefore, ...events()])) {
    // Its author sees a private event in any project.
    const told = members.filter((id) => !isPrivate || id === assigneeId)
    call.hub.emit({ companyId, members: told }, { type: 'calendar.changed', kind: 'event.updated', eventId })
  }
  call.hub.emit({ companyId, members }, { type: 'doc.changed', documentId: '' })
  // Conversations carry their project's name and state, and are listed again after this event.
  call.hub.emit({ companyId, members }, { type: 'participants.roster_changed' })
}

const update = (call: Call, project: ProjectRecord, changes: Partial<ProjectRecord>) =>
  changing(call, project, () => call.db.projects.update(project, changes))

const readTexts = ({ body }: Call) => ({
  name: body.text('name', PROJECT_NAME_MAX),
  description: body.optionalText('description', PROJECT_DESCRIPTION_MAX) ?? '',
})

function setMembers(call: Call, project: ProjectRecord, members: ProjectRecord['members']): void {
  const hasLead = (list: typeof members) => list.some(({ role }) => role === 'lead')
  if (hasLead(project.members) && !hasLead(members))
    throw conflict('A project keeps at least one lead', 'project_last_lead')
  update(call, project, { members })
}

function putMember(call: Call): void {
  const project = editable(call, 'project_members_forbidden')
  const member = { id: call.param('personId'), role: call.body.oneOf('role', ['member', 'lead']) }
  const employee = call.db.employees.get(member.id)
  if (employee?.companyId === project.companyId) requireWorking(employee)
  if (!isParticipant(call, project.companyId, member.id))
    throw new Refusal(404, 'Participant not found', 'participant_not_found')
  if (employee && member.role === 'lead') throw invalid('A lead must be a person', 'project_lead_must_be_person')
  requireUsable(call, member.id)
  const members = new Map(project.members.map((each) => [each.id, each])).set(member.id, member)
  setMembers(call, project, [...members.values()])
}

function links(call: Call): ProjectLinks {
  const { id } = projectOf(call)
  const side = (wanted: string | null) => {
    const pick = (records: readonly { id: string; title: string; projectId?: string | null }[]) =>
      records.filter(({ projectId }) => (projectId ?? null) === wanted).map(({ id, title }) => ({ id, title }))
    return { boards: pick(boardsOf(call)), documents: pick(documentsOf(call)), events: pick(sharedEventsOf(call)) }
  }
  return { linked: side(id), available: side(null) }
}

function link(call: Call): void {
  const { db, body } = call
  const project = editable(call)
  const list = `${body.oneOf('kind', ['board', 'document', 'event'])}s` as const
  const attach = body.flag('attach')
  const record = found(
    links(call)[attach ? 'available' : 'linked'][list].find(({ id }) => id === body.text('id')),
    'Record',
  )
  const projectId = attach ? project.id : null
  changing(call, project, () => {
    if (list !== 'boards') return void db[list].update(record, { projectId })
    announceBoard(call, found(db.boards.get(record.id), 'Board'), 'board.updated')
    // A board's work goes with it, or a restricted project's cards could be read as work items.
    for (const { workItemId } of cardsOn(call, db.boards.update(record, { projectId }))) {
      const item = db.workItems.get(workItemId)
      if (item?.projectId === (attach ? null : project.id)) db.workItems.update(item, { projectId })
    }
  })
}

export const projectAdminRoutes = [
  inCompany('POST /projects', (call): Project => {
    const { db, company, user } = call
    const project = createOnce(call, 'Project', db.projects, () => {
      const color = COLORS[db.projects.by('company', company.id).length % COLORS.length] ?? ''
      const lead = { id: user.id, role: 'lead' as const }
      call.hub.emit(everyoneIn({ companyId: company.id }), {
        type: 'board.changed',
        kind: 'project.created',
        boardId: '',
      })
      return db.projects.put({
        id: newId('p-'),
        companyId: company.id,
        ...readTexts(call),
        color,
        status: 'active',
        members: [lead],
        restricted: false,
        createdAt: now(),
      })
    })
    const { id, name, description, color, status, createdAt } = project
    return { id, name, description, color, status, createdAt, conversationCount: 0 }
  }),
  inCompany('PUT /projects/:id', (call) => update(call, editable(call), readTexts(call))),
  inCompany('POST /projects/:id/archive', (call) =>
    update(call, managed(call), { status: call.body.flag('archive', true) ? 'archived' : 'active' }),
  ),
  inCompany('PUT /kovra/org/projects/:id/members/:personId', putMember),
  inCompany('DELETE /kovra/org/projects/:id/members/:personId', (call) => {
    const project = editable(call, 'project_members_forbidden')
    const members = project.members.filter(({ id }) => id !== call.param('personId'))
    if (members.length === project.members.length) throw new Refusal(404, 'Not a member', 'project_member_not_found')
    setMembers(call, project, members)
  }),
  inCompany('PUT /kovra/org/projects/:id/visibility', (call) => {
    const project = editable(call, 'project_visibility_forbidden')
    requireFlag(call, project.companyId, 'kovra_project_visibility', 'project_visibility_disabled')
    const restricted = call.body.oneOf('visibility', ['open', 'restricted']) === 'restricted'
    // Its page may list those who take part without being members, and none of them agreed to be shut out.
    update(call, project, {
      restricted,
      ...(restricted && project.members.length === 0 && { members: membersShown(call, project) }),
    })
  }),
  asManager('GET /kovra/projects/:id/links', links),
  asManager('POST /kovra/projects/:id/links', link),
  inCompany('GET /kovra/projects/:id/workspace', (call) => ({
    enabled: flagsOf(call, call.company.id).kovra_t3code_workspace,
    workspace: projectOf(call).workspace ?? null,
  })),
  asManager('PUT /kovra/projects/:id/workspace', (call) => {
    const { body } = call
    requireFlag(call, call.company.id, 'kovra_t3code_workspace')
    const text = (name: keyof typeof WORKSPACE_LIMITS) => body.optionalText(name, WORKSPACE_LIMITS[name])
    const provider = (name: string) => body.oneOf(name, [...Object.keys(WORKSPACE_PROVIDERS), null])
    call.db.projects.update(editable(call), {
      workspace: {
        localPath: text('localPath'),
        defaultProvider: provider('defaultProvider'),
        defaultModel: text('defaultModel'),
        reviewProvider: provider('reviewProvider'),
        worktreeEnabled: body.flag('worktreeEnabled', true),
        notes: text('notes'),
      },
    })
  }),
]
