import type { PresignedUpload, StoredFile } from '../chat/uploads'
import type { Iso, Named, NameOnly, Open, Rows, Titled } from '../common'
import type { Person } from '../company/participants'
import type { Approval } from '../inbox/approvals'
import type { DocumentRow } from '../knowledge/documents'
import { buildQuery, del, flag, get, patch, path, post, postOnce } from '../request'
import type { ColumnKind } from './boards'

export type WorkItemStatus =
  | 'queued'
  | 'ready'
  | 'running'
  | 'waiting_input'
  | 'waiting_approval'
  | 'blocked'
  | 'paused'
  | 'reviewing'
  | 'completed'
  | 'cancelled'
export type WorkPriority = 'low' | 'normal' | 'high' | 'urgent'
export type WorkControlAction = 'pause' | 'resume' | 'cancel'
/** The kind of the column that a card stands in. */
export type WorkStatus = ColumnKind | 'unclassified'

export interface CardRef {
  boardId: string
  cardId: string
  title: string
  boardTitle: string
}

/** A card, as the lists of work show it. */
export interface WorkRow extends CardRef {
  project: { name: string; color: string } | null
  assignee: Person | null
  status: WorkStatus
  workItemStatus: WorkItemStatus | null
  updatedAt: Iso
}

export interface WorkSource {
  type: 'message' | 'card' | 'live_call'
  id: string
  visible: boolean
  conversationId: string
  conversationTitle?: string
  excerpt: string
  person?: NameOnly
  at: Iso
}

export interface WorkItem extends Titled {
  status: WorkItemStatus
  priority: WorkPriority | null
  owner: Person | null
  project: (Named & { color: string }) | null
  card: (Omit<CardRef, 'title'> & { columnTitle: string; assignee: Person | null }) | null
  updatedAt: Iso
  /** In lists only. */
  control?: { canControl: boolean; runningRuns: number }
  description?: string | null
  source?: WorkSource | null
}

export interface WorkFile extends StoredFile {
  createdBy?: NameOnly
  conversation: Titled
  sourceMessageId?: string
}

export interface WorkInput extends StoredFile {
  addedBy?: NameOnly
}

export interface WorkSession {
  agentId: string
  agentName: string
  state: 'running' | 'waiting_slot' | 'idle' | 'queued' | 'retained' | 'dir'
  position?: number
  queueLength?: number
  /** In milliseconds. */
  reportedAt?: number
  diskBytes?: number
  releaseRequested: boolean
}

export interface AiThread {
  id: string
  threadId: string
  status?: 'running' | 'waiting_approval' | 'completed' | 'failed' | 'interrupted'
  tool?: string
  model?: string
  title?: string
  summary?: string
  agentId?: string
  agentName?: string
  workdir?: string
  computerId?: string
  updatedAt?: Iso
}

export interface WorkControl {
  canControl: boolean
  runningRuns: { id: string; agentId: string; agentName?: string; startedAt: Iso }[]
  resumesTo: WorkItemStatus | null
  pausedAt: Iso | null
  cancelledRuns: number
}

export interface WorkQuestion {
  question: string
  askedBy?: NameOnly
  askedAt?: Iso
  answerVia: Open<'card' | 'chat'>
  askedIn?: { title: string }
}

export type RunFailureKind = Open<
  'wallet-exhausted' | 'budget-exceeded' | 'authentication' | 'egress-refused' | 'content-risk' | 'orphaned'
>

export interface WorkItemDetail {
  item: WorkItem
  runs: { total: number; completed: number; failed: number; activeSeconds: number | null; lastAt: Iso | null }
  documents: DocumentRow[]
  events: (Titled & { startAt: Iso; assignee: Person | null })[]
  control: WorkControl | null
  transitions: WorkItemStatus[]
  waiting: { input: WorkQuestion | null; approvals: Approval[] } | null
  runFailure: { kind: RunFailureKind } | null
  files: WorkFile[]
  inputs: WorkInput[]
  sourceFiles: WorkFile[]
  t3Threads: AiThread[]
  sessions: WorkSession[]
}

export type UploadedInput = Pick<PresignedUpload, 'key' | 'name' | 'mime' | 'size' | 'kind'>

export interface WorkItemInput {
  title: string
  description: string | null
  projectId: string | null
  ownerId: string | null
  priority: WorkPriority | null
  source?: Pick<WorkSource, 'type' | 'id'>
  createCard?: { boardId: string; columnId: string | null }
  inputs?: UploadedInput[]
  /** The `ref` of each chosen source file. */
  sourceFiles?: string[]
}

/** How many runs were asked to stop, and how many of them the request reached. */
export interface StoppedRuns {
  runs: { requested: number; delivered: number }
}

type WorkFilter = {
  scope?: 'all' | 'mine'
  status?: readonly WorkStatus[]
  projectId?: string
  assigneeId?: string
  boardId?: string
  limit?: number
}
type WorkItemFilter = {
  includeArchived?: boolean
  projectId?: string
  ownerId?: string
  status?: readonly WorkItemStatus[]
  limit?: number
}
type Counted<Row> = Rows<Row> & { total: number }

const item = (id: string) => path`/kovra/work-items/${id}`

export const work = ({ scope, status, projectId, assigneeId, boardId, limit }: WorkFilter = {}) =>
  get<Counted<WorkRow>>(`/kovra/work${buildQuery({ scope, status, projectId, assigneeId, boardId, limit })}`)
export const workItems = ({ includeArchived, projectId, ownerId, status, limit }: WorkItemFilter = {}) =>
  get<Counted<WorkItem>>(
    `/kovra/work-items${buildQuery({ includeArchived: flag(includeArchived), projectId, ownerId, status, limit })}`,
  )
export const workItem = (id: string) => get<WorkItemDetail>(item(id))
export const createWorkItem = (input: WorkItemInput) =>
  postOnce<{ id: string; item: WorkItem; card?: WorkItem['card'] }>('/kovra/work-items', input)
export const patchWorkItem = (id: string, changes: { status: WorkItemStatus }) => patch(item(id), changes)
export const workItemSourceFiles = (messageId: string) =>
  get<{ files: { ref: string; name: string; size: number }[] }>(
    path`/kovra/work-items/source-files?messageId=${messageId}`,
  )
export const addWorkItemInputs = (id: string, inputs: { inputs: UploadedInput[] }) => post(`${item(id)}/inputs`, inputs)
export const removeWorkItemInput = (id: string, inputId: string) => del(item(id) + path`/inputs/${inputId}`)
export const setWorkItemLink = (id: string, link: { kind: 'card'; id: string }) =>
  post<{ item: WorkItem }>(`${item(id)}/links`, link)
export const linkWorkItemT3Thread = (id: string, link: Omit<AiThread, 'id'>) => post(`${item(id)}/t3-threads`, link)
export const unlinkWorkItemT3Thread = (id: string, threadId: string) => del(item(id) + path`/t3-threads/${threadId}`)
export const controlWorkItem = (id: string, action: WorkControlAction) =>
  post<StoppedRuns & { wakes: { queued: number } }>(`${item(id)}/${action}`, {})
export const answerWorkItem = (id: string, text: string) => post(`${item(id)}/answer`, { text })
export const stopWorkItemRuns = (id: string) => post<StoppedRuns>(`${item(id)}/stop-runs`, {})
export const stopRun = (runId: string) => post<StoppedRuns>(path`/kovra/runs/${runId}/stop`, {})
