import type { ConversationRef } from '../chat/conversations'
import type { Iso, NameOnly, Rows, Titled } from '../common'
import type { ActivityItem, AiContribution } from '../company/activity'
import type { Person } from '../company/participants'
import type { DocumentRow } from '../knowledge/documents'
import { buildQuery, del, get, path, post, postOnce, put } from '../request'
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

export const projectsApi = {
  listProjects: () => get<Project[]>('/projects'),
  createProject: (project: ProjectInput) => postOnce<Project>('/projects', project),
  updateProject: (id: string, changes: Partial<ProjectInput>) => put(path`/projects/${id}`, changes),
  archiveProject: (id: string, archive = true) => post(path`/projects/${id}/archive`, { archive }),
  attachProject: (conversationId: string, projectId: string | null) =>
    post(path`/conversations/${conversationId}/project`, { projectId }),
}

export const projectPagesApi = {
  projects: (status: ProjectStatus | 'all' | '' = 'active') =>
    get<Rows<ProjectRow>>(`/kovra/projects${buildQuery({ status })}`),
  projectOverview: (id: string) => get<ProjectOverview>(path`/kovra/projects/${id}/overview`),
  projectLinks: (id: string) => get<ProjectLinks>(path`/kovra/projects/${id}/links`),
  setProjectLink: (id: string, link: ProjectLinkChange) => post(path`/kovra/projects/${id}/links`, link),
  projectWorkspace: (id: string) =>
    get<{ enabled: boolean; workspace: ProjectWorkspace | null }>(path`/kovra/projects/${id}/workspace`),
  setProjectWorkspace: (id: string, workspace: ProjectWorkspace) =>
    put(path`/kovra/projects/${id}/workspace`, workspace),

  putProjectMember: (id: string, personId: string, role: ProjectRole) =>
    put(path`/kovra/org/projects/${id}/members/${personId}`, { role }),
  removeProjectMember: (id: string, personId: string) => del(path`/kovra/org/projects/${id}/members/${personId}`),
  setProjectVisibility: (id: string, visibility: 'open' | 'restricted') =>
    put(path`/kovra/org/projects/${id}/visibility`, { visibility }),
}
