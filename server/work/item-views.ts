import type { StoredFile } from '@/core/api/chat/uploads'
import type { WorkFile, WorkItem, WorkItemDetail, WorkSession, WorkSource } from '@/core/api/work/work-items'
import { markdownExcerpt } from '@/core/format/excerpts'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { nameOf, personOf } from '../company/participants'
import { maySeeProject } from '../company/project-access'
import { documentsOf, toDocumentRow } from '../documents/documents'
import { secondsOf } from '../employees/runs'
import { dirBytes, workloadOf } from '../employees/sessions'
import { toAttachment } from '../files/attachments'
import type { Call } from '../http/route'
import { approvalsFor } from '../inbox/approval-views'
import { toConversationRef, wordsOf } from '../messaging/views'
import { cardOf } from './cards'
import { mayControl, runningRunsOf, transitionsOf } from './control'
import { sharedEventsOf } from './projects'
import { questionOf } from './questions'
import type { WorkFileRecord, WorkItemRecord } from './records'
import { runsOf, workerOf } from './work-items'

function cardRefOf(call: Call, item: WorkItemRecord): WorkItem['card'] {
  const card = cardOf(call, item)
  const board = call.db.boards.get(card?.boardId)
  if (!card || !board || !maySeeProject(call, board.projectId)) return null
  return {
    boardId: board.id,
    cardId: card.id,
    boardTitle: board.title,
    columnTitle: board.columns.find(({ id }) => id === card.columnId)?.title ?? '',
    assignee: personOf(call, item.companyId, card.assigneeId) ?? null,
  }
}

export function toWorkItem(call: Call, item: WorkItemRecord): WorkItem {
  const { id, title, status, priority, updatedAt } = item
  const project = call.db.projects.get(item.projectId)
  return {
    id,
    title,
    status,
    priority,
    updatedAt,
    owner: personOf(call, item.companyId, item.ownerId) ?? null,
    project: project ? { id: project.id, name: project.name, color: project.color } : null,
    card: cardRefOf(call, item),
    control: { canControl: mayControl(call, item), runningRuns: runningRunsOf(call, item).length },
  }
}

/** Only those in a conversation learn its name. */
function readableChat(call: Call, conversationId: string | undefined) {
  const chat = call.db.conversations.get(conversationId)
  return chat?.members.includes(call.user.id) ? toConversationRef(call, chat, call.user.id) : undefined
}

export function sourceOf(call: Call, { source, createdAt, createdBy }: WorkItemRecord): WorkSource | null {
  if (!source) return null
  const message = source.type === 'message' ? call.db.messages.get(source.id) : undefined
  const chat = readableChat(call, message?.conversationId ?? source.conversationId)
  if (!chat)
    return {
      type: source.type,
      id: source.id,
      visible: source.type === 'card',
      conversationId: '',
      excerpt: '',
      at: createdAt,
    }
  return {
    ...source,
    visible: true,
    conversationId: chat.id,
    conversationTitle: chat.title,
    excerpt: message ? markdownExcerpt(wordsOf(call, message), 120) : '',
    person: { name: nameOf(call, createdBy) ?? '' },
    at: message?.createdAt ?? createdAt,
  }
}

/** Newest first. */
export function filesOf(call: Call, item: WorkItemRecord, role: WorkFileRecord['role']): WorkFile[] {
  return item.files.toReversed().flatMap((entry) => {
    const record = entry.role === role && call.db.files.get(entry.key)
    if (!record) return []
    const { key: id, kind: _, ...file } = toAttachment(call, record)
    const stored: StoredFile = { id, ...file, createdAt: entry.addedAt }
    const chat = readableChat(call, call.db.messages.get(entry.messageId)?.conversationId)
    return {
      ...stored,
      createdBy: { name: nameOf(call, entry.addedBy) ?? '' },
      conversation: { id: chat?.id ?? '', title: chat?.title ?? '' },
      sourceMessageId: chat && entry.messageId,
    }
  })
}

function sessionsOf(app: App, item: WorkItemRecord): WorkSession[] {
  const { workDir, status } = item
  const employee = app.db.employees.get(workDir?.employeeId) ?? (status === 'ready' ? workerOf(app, item) : undefined)
  if (!employee) return []
  const reportedAt = Date.parse(item.updatedAt)
  const session = {
    agentId: employee.id,
    agentName: employee.name,
    reportedAt,
    releaseRequested: workDir?.releaseRequested ?? false,
  }
  if (runningRunsOf(app, item).length > 0) return [{ ...session, state: 'running' }]
  if (status === 'running' && item.awaitsTurn) return [{ ...session, state: 'waiting_slot' }]
  const { queue } = workloadOf(app, employee)
  const position = queue.findIndex(({ id }) => id === item.id) + 1
  if (position > 0) return [{ ...session, state: 'queued', position, queueLength: queue.length }]
  const diskBytes = dirBytes(app, item)
  return [{ ...session, diskBytes, state: (item.endedAt && 'retained') || (item.paused ? 'dir' : 'idle') }]
}

export function toWorkItemDetail(call: Call, item: WorkItemRecord): WorkItemDetail {
  const runs = runsOf(call, item)
  const last = runs.at(-1)
  const count = (wanted: string) => runs.filter(({ status }) => status === wanted).length
  const isLinked = ({ workItemId }: { id: string; workItemId?: string | null }) => workItemId === item.id
  const input = questionOf(call, item)
  const approvals = approvalsFor(call).filter(({ id, workItem }) => workItem?.id === item.id || id === last?.approvalId)
  const { control: _, ...row } = toWorkItem(call, item)
  return {
    item: { ...row, description: item.description, source: sourceOf(call, item) },
    runs: {
      total: runs.length,
      completed: count('completed'),
      failed: count('failed'),
      activeSeconds: runs.some(({ endedAt }) => endedAt) ? Math.round(sumOf(runs, secondsOf)) : null,
      lastAt: last?.endedAt ?? last?.startedAt ?? null,
    },
    documents: documentsOf(call)
      .filter(isLinked)
      .map((document) => toDocumentRow(call, document)),
    events: sharedEventsOf(call)
      .filter(isLinked)
      .map(({ id, title, startAt, assigneeId }) => ({
        id,
        title,
        startAt,
        assignee: personOf(call, item.companyId, assigneeId) ?? null,
      })),
    control: {
      canControl: mayControl(call, item),
      runningRuns: runningRunsOf(call, item).map(({ id, employeeId, startedAt }) => ({
        id,
        agentId: employeeId,
        agentName: nameOf(call, employeeId),
        startedAt,
      })),
      resumesTo: item.paused?.resumesTo ?? null,
      pausedAt: item.paused?.at ?? null,
      cancelledRuns: count('cancelled'),
    },
    transitions: transitionsOf(call, item),
    waiting: input || approvals.length > 0 ? { input, approvals } : null,
    runFailure: item.status === 'blocked' && last?.failureKind ? { kind: last.failureKind } : null,
    files: filesOf(call, item, 'result'),
    inputs: filesOf(call, item, 'input').map(({ createdBy, conversation: _, ...file }) => ({
      ...file,
      addedBy: createdBy,
    })),
    sourceFiles: filesOf(call, item, 'source'),
    t3Threads: item.threads ?? [],
    sessions: sessionsOf(call, item),
  }
}
