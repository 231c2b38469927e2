import type { ConversationRef } from '../chat/conversations'
import type { Iso, NameOnly, Titled } from '../common'
import type { ActivityItem, AiContribution } from '../company/activity'
import type { Person } from '../company/participants'
import type { DocumentRow } from '../knowledge/documents'
import { get, path, post, postOnce, put } from '../request'
import type { ColumnKind } from './boards'
import type { WorkRow } from './work-items'

export type ProjectStatus = 'active' | 'archived'
export type ProjectRole = 'member' | 'lead'

export interface ProjectInput {
  name: string
  description: string
}

export interface Project extends ProjectInput {
  id: string
  color: string
  status: ProjectStatus
  conversationCount: number
  createdAt: Iso
}

export interface Progress {
  done: number
  total: number
}

export type WorkCounts = Record<ColumnKind, number>

export interface ProjectRow {
  project: Project
  status: ProjectStatus
  progress?: Progress
  workCounts: Pick<WorkCounts, 'doing' | 'done'>
  /** Only the first few of `memberCount`. */
  members: Person[]
  memberCount: number
  conversationCount: number
  lastActivityAt?: Iso
  restricted: boolean
}

export interface ProjectMember {
  person: Person
  sources: ('conversation' | 'assignee')[]
  projectRole: ProjectRole | null
}

export interface ProjectOverview {
  project: Project
  /** `aiContribution` is `null` for someone who is in none of the project's chats. */
  stats: { progress?: Progress; workCounts: WorkCounts; aiContribution: AiContribution | null }
  members: ProjectMember[]
  memberSource: 'table' | 'derived'
  visibilitySetting?: { enabled: boolean; canChange: boolean; restricted: boolean }
  conversations: (ConversationRef & {
    memberCount: number
    updatedAt: Iso
    unreadCount: number
    archivedAt?: Iso | null
  })[]
  work: WorkRow[]
  documents: DocumentRow[]
  boards: (Titled & { workCounts: WorkCounts })[]
  events: (Titled & { startAt: Iso; allDay: boolean; assignee?: NameOnly })[]
  activity: ActivityItem[]
}

export type ProjectLinks = Record<'linked' | 'available', Record<'boards' | 'documents' | 'events', Titled[]>>

export interface ProjectLinkChange {
  kind: 'board' | 'document' | 'event'
  id: string
  attach: boolean
}

export interface ProjectWorkspace {
  localPath: string | null
  defaultProvider: string | null
  defaultModel: string | null
  reviewProvider: string | null
  notes: string | null
  worktreeEnabled: boolean
}

export const listProjects = () => get<Project[]>('/projects')
export const createProject = (project: ProjectInput) => postOnce<Project>('/projects', project)
export const updateProject = (id: string, changes: Partial<ProjectInput>) => put(path`/projects/${id}`, changes)
export const archiveProject = (id: string, archive = true) => post(path`/projects/${id}/archive`, { archive })
export const attachProject = (conversationId: string, projectId: string | null) =>
  post(path`/conversations/${conversationId}/project`, { projectId })
