import type { Project, ProjectMember, ProjectOverview, ProjectRow, WorkCounts } from '@/core/api/work/projects'
import type { WorkRow } from '@/core/api/work/work-items'
import { nextOccurrence } from '@/core/rules/calendar/occurrences'
import { workStateOf } from '@/core/rules/work/work-items'
import { flagsOf } from '../company/flags'
import { isParticipant, personOf } from '../company/participants'
import { leadsProject, maySeeProject, maySeeRecord } from '../company/project-access'
import { documentsOf, toDocumentRow } from '../documents/documents'
import { isManager } from '../http/membership'
import { found } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { lastActivity, toConversationRef, unreadCount } from '../messaging/views'
import { DAY, fromNow, newestFirst } from '../time'
import { activityOf, contributionOf } from './activity'
import { boardsOf, workOn } from './boards'
import type { ProjectRecord } from './records'

const FIRST_MEMBERS = 3

function countsOf(work: WorkRow[]): WorkCounts {
  const count = (status: WorkRow['status']) => work.filter((row) => workStateOf(row) === status).length
  return { todo: count('todo'), doing: count('doing'), done: count('done') }
}

/** Whoever is in one of its chats or has one of its cards belongs to an open project, until it has members of its own. */
function survey(call: Call, { companyId, members: listed, restricted, workspace: _, ...record }: ProjectRecord) {
  const isItsOwn = ({ projectId }: { projectId?: string | null }) => projectId === record.id
  const conversations = call.db.conversations.by('company', companyId).filter(isItsOwn)
  const boards = boardsOf(call).filter(isItsOwn)
  const work = workOn(call, boards)
  const workCounts = countsOf(work)
  const idsBySource = {
    conversation: conversations.flatMap(({ members }) => members),
    assignee: work.flatMap(({ assignee }) => assignee?.id ?? []),
  }
  const ids =
    restricted || listed.length > 0 ? listed.map(({ id }) => id) : [...new Set(Object.values(idsBySource).flat())]
  const members = ids.flatMap((id): ProjectMember[] => {
    const person = isParticipant(call, companyId, id) && personOf(call, companyId, id)
    const sources = (['conversation', 'assignee'] as const).filter((source) => idsBySource[source].includes(id))
    return person ? [{ person, sources, projectRole: listed.find((each) => each.id === id)?.role ?? null }] : []
  })
  const project: Project = { ...record, conversationCount: conversations.length }
  const total = work.filter((row) => workStateOf(row) !== 'cancelled').length
  const progress = total > 0 ? { done: workCounts.done, total } : undefined
  return {
    project,
    conversations,
    boards,
    work,
    workCounts,
    progress,
    members,
    documents: documentsOf(call).filter(isItsOwn),
  }
}

export const membersShown = (call: Call, project: ProjectRecord) =>
  survey(call, project).members.map(({ person }) => ({ id: person.id, role: 'member' as const }))

export function projectRows(call: Call, status: string): ProjectRow[] {
  const records = call.db.projects
    .by('company', call.company.id)
    .filter((each) => (status === 'all' || each.status === status) && maySeeProject(call, each.id))
  return records.map((record) => {
    const { project, progress, workCounts, members, work, documents, conversations } = survey(call, record)
    const mine = conversations.filter((conversation) => conversation.members.includes(call.user.id))
    const changes = [...work, ...documents].map(({ updatedAt }) => updatedAt)
    return {
      project,
      status: project.status,
      progress,
      workCounts,
      members: members.slice(0, FIRST_MEMBERS).map(({ person }) => person),
      memberCount: members.length,
      conversationCount: project.conversationCount,
      lastActivityAt: [...changes, ...mine.map((each) => lastActivity(call, each))].sort().at(-1),
      restricted: record.restricted,
    }
  })
}

export const managesProject = (call: Call, { id }: ProjectRecord) =>
  isManager(call.member) || leadsProject(call, call.member, id)

/** Private events stay with their people, whatever project they are in. */
export const sharedEventsOf = (call: Call) =>
  call.db.events.by('company', call.company.id).filter((each) => !each.isPrivate && maySeeRecord(call, each))

function upcomingEvents(call: Call, projectId: string): ProjectOverview['events'] {
  const events = sharedEventsOf(call).flatMap((event) => {
    const { id, title, allDay, assigneeId, startAt, endAt } = event
    // Whole days have begun at midnight, and are still to be seen until the last one ends.
    const length = allDay ? Math.max(DAY, Date.parse(endAt ?? startAt) - Date.parse(startAt)) : 0
    const next =
      event.projectId === projectId &&
      event.status === 'active' &&
      nextOccurrence(new Date(startAt), event.recurrence, new Date(fromNow(-length)))
    return next
      ? { id, title, allDay, startAt: next.toISOString(), assignee: personOf(call, call.company.id, assigneeId) }
      : []
  })
  return newestFirst(events, ({ startAt }) => startAt).reverse()
}

/** The one that the address names. */
export function projectOf(call: Call): ProjectRecord {
  const project = recordOf(call, call.db.projects, 'Project')
  return found(maySeeProject(call, project.id) && project, 'Project')
}

function overview(call: Call): ProjectOverview {
  const { db, user, company } = call
  const record = projectOf(call)
  const { project, progress, workCounts, members, work, boards, documents, conversations } = survey(call, record)
  const mine = conversations.filter((conversation) => conversation.members.includes(user.id))
  const since = fromNow(-30 * DAY)
  const runs = db.runs.by('company', company.id).filter((run) => run.projectId === project.id && run.startedAt >= since)
  return {
    project,
    stats: { progress, workCounts, aiContribution: mine.length > 0 ? contributionOf(runs) : null },
    members,
    memberSource: record.members.length > 0 ? 'table' : 'derived',
    visibilitySetting: {
      enabled: flagsOf(call, company.id).kovra_project_visibility,
      canChange: record.status === 'active' && managesProject(call, record),
      restricted: record.restricted,
    },
    conversations: mine.map((conversation) => ({
      ...toConversationRef(call, conversation, user.id),
      memberCount: conversation.members.length,
      archivedAt: conversation.archived?.at,
      updatedAt: lastActivity(call, conversation),
      unreadCount: unreadCount(call, conversation, user.id),
    })),
    work,
    documents: documents.map((document) => toDocumentRow(call, document)),
    boards: boards.map((board) => ({ id: board.id, title: board.title, workCounts: countsOf(workOn(call, [board])) })),
    events: upcomingEvents(call, project.id),
    activity: activityOf(call, { conversations: mine, documents, boards }),
  }
}

export const projectRoutes = [
  inCompany('GET /projects', (call) => projectRows(call, 'all').map(({ project }) => project)),
  inCompany('GET /kovra/projects', (call) => ({ rows: projectRows(call, call.query('status') || 'active') })),
  inCompany('GET /kovra/projects/:id/overview', overview),
]
