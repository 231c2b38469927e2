import type { Iso } from '@/core/api/common'
import type { AgentOverview, RecentResult } from '@/core/api/employees/employees'
import type { CardRef } from '@/core/api/work/work-items'
import { markdownExcerpt } from '@/core/format/excerpts'
import { beijingDate, beijingMidnight } from '@/core/rules/billing/beijing-days'
import { sumOf } from '@/core/rules/lists'
import { boardStatusOf, isOpenWork, workStateOf } from '@/core/rules/work/work-items'
import type { App } from '../app'
import { employeeAsPerson } from '../company/participants'
import { maySeeCard, maySeeProject, maySeeRecord } from '../company/project-access'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { conversationsOf } from '../messaging/access'
import { wordsOf } from '../messaging/views'
import { DAY, fromNow, newestFirst } from '../time'
import type { ProjectRecord } from '../work/records'
import { administrationOf, lastRunAtOf, positionOf, templateOf } from './administration'
import type { EmployeeRecord, RunRecord } from './records'
import { secondsOf } from './runs'

const RESULTS_SHOWN = 12

function cardsOf(call: Call, { id, companyId }: EmployeeRecord) {
  return call.db.cards.by('company', companyId).flatMap((card) => {
    const board = card.assigneeId === id && call.db.boards.get(card.boardId)
    if (!board || !maySeeCard(call, card)) return []
    const ref: CardRef = { boardId: board.id, cardId: card.id, title: card.title, boardTitle: board.title }
    const workItemStatus = call.db.workItems.get(card.workItemId)?.status
    const status = boardStatusOf(board.columns, card.columnId, workItemStatus)
    return { ref, status, workItemStatus, at: card.updatedAt, project: call.db.projects.get(board.projectId) }
  })
}

/** Only from the viewer's own conversations. */
function lastAnswers(call: Call, employee: EmployeeRecord): RecentResult[] {
  return conversationsOf(call).flatMap(({ id, kind, title, members }): RecentResult[] => {
    if (!members.includes(employee.id)) return []
    const last = call.db.messages
      .by('conversation', id)
      .findLast((each) => each.authorId === employee.id && each.kind === 'text' && each.body)
    return last
      ? [
          {
            kind: 'message',
            at: last.createdAt,
            excerpt: markdownExcerpt(wordsOf(call, last)),
            messageId: last.id,
            conversation: { id, kind, title },
          },
        ]
      : []
  })
}

export function activityOf(app: App, employee: EmployeeRecord): AgentOverview['runtime'] {
  const since = (time: Iso) => app.db.runs.by('employee', employee.id).filter(({ startedAt }) => startedAt >= time)
  const ended = (runs: RunRecord[], status: RunRecord['status']) => runs.filter((run) => run.status === status)
  const counts = (runs: RunRecord[]) => ({
    completedRuns: ended(runs, 'completed').length,
    failedRuns: ended(runs, 'failed').length,
  })
  const seconds = (runs: RunRecord[]) => sumOf(runs, secondsOf)
  const [today, week] = [since(beijingMidnight(beijingDate())), since(fromNow(-7 * DAY))]
  const completed = ended(week, 'completed')
  return {
    today: { ...counts(today), activeMinutes: seconds(today) / 60 },
    last7d: { ...counts(week), avgRunSeconds: completed.length ? seconds(completed) / completed.length : null },
    lastActivityAt: lastRunAtOf(app, employee),
  }
}

export function overviewOf(call: Call, employee: EmployeeRecord): AgentOverview {
  const { db } = call
  const { id, companyId, config, blueprint, managedBy, bio, departedAt } = employee
  const computer = db.computers.get(config.computerId)
  const cards = cardsOf(call, employee)
  const chats = db.conversations.by('company', companyId).filter(({ members }) => members.includes(id))
  const documents = db.documents
    .by('company', companyId)
    .filter((each) => each.createdBy === id && maySeeRecord(call, each))
  const results: RecentResult[] = [
    ...cards
      .filter((card) => workStateOf(card) === 'done')
      .map(({ ref, at }) => ({ kind: 'work_done' as const, at, work: ref })),
    ...documents.map(({ id, title, updatedAt }) => ({
      kind: 'document' as const,
      at: updatedAt,
      document: { id, title },
    })),
    ...lastAnswers(call, employee),
  ]
  const takesPart = ({ id: projectId, members }: ProjectRecord) =>
    members.some((member) => member.id === id) ||
    cards.some(({ project }) => project?.id === projectId) ||
    chats.some((chat) => chat.projectId === projectId)
  return {
    employee: {
      person: { ...employeeAsPerson(call, employee), departed: departedAt !== null },
      online: computer && computer.kind !== 'cloud' && !departedAt ? computer.status !== 'offline' : null,
      department: db.departments.get(employee.departmentId)?.name,
      positionName: positionOf(call, employee)?.name,
      blueprint: blueprint && { name: templateOf(call, employee)?.name ?? blueprint.id, version: blueprint.version },
      managedBy,
      bio,
    },
    directConversationId: conversationsOf(call).find(({ kind, members }) => kind === 'direct' && members.includes(id))
      ?.id,
    currentWork: cards
      .filter(isOpenWork)
      .map(({ ref, status, project }) => ({ ...ref, status, project: project && { name: project.name } })),
    capabilities: (config.tools ?? []).filter((tool) => !config.disabledTools?.includes(tool)),
    recentResults: newestFirst(results, (result) => result.at).slice(0, RESULTS_SHOWN),
    projects: db.projects
      .by('company', companyId)
      .filter((project) => project.status === 'active' && takesPart(project) && maySeeProject(call, project.id))
      .map(({ id, name, color, description }) => ({
        id,
        name,
        color: color ?? undefined,
        description: description ?? '',
      })),
    runtime: activityOf(call, employee),
    admin: isManager(call.member) ? administrationOf(call, employee) : undefined,
  }
}
