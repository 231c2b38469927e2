import type { Rows } from '../common'
import { buildQuery, del, get, path, post, put } from '../request'
import type {
  ProjectLinkChange,
  ProjectLinks,
  ProjectOverview,
  ProjectRole,
  ProjectRow,
  ProjectStatus,
  ProjectWorkspace,
} from './projects'

export const projects = (status: ProjectStatus | 'all' | '' = 'active') =>
  get<Rows<ProjectRow>>(`/kovra/projects${buildQuery({ status })}`)
export const projectOverview = (id: string) => get<ProjectOverview>(path`/kovra/projects/${id}/overview`)
export const projectLinks = (id: string) => get<ProjectLinks>(path`/kovra/projects/${id}/links`)
export const setProjectLink = (id: string, link: ProjectLinkChange) => post(path`/kovra/projects/${id}/links`, link)
export const projectWorkspace = (id: string) =>
  get<{ enabled: boolean; workspace: ProjectWorkspace | null }>(path`/kovra/projects/${id}/workspace`)
export const setProjectWorkspace = (id: string, workspace: ProjectWorkspace) =>
  put(path`/kovra/projects/${id}/workspace`, workspace)
export const putProjectMember = (id: string, personId: string, role: ProjectRole) =>
  put(path`/kovra/org/projects/${id}/members/${personId}`, { role })
export const removeProjectMember = (id: string, personId: string) =>
  del(path`/kovra/org/projects/${id}/members/${personId}`)
export const setProjectVisibility = (id: string, visibility: 'open' | 'restricted') =>
  put(path`/kovra/org/projects/${id}/visibility`, { visibility })
