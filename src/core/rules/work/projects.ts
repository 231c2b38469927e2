import type { ApiParticipant } from '../../api/company/participants'
import type { ProjectOverview, ProjectRole, ProjectStatus } from '../../api/work/projects'
import { byChineseName } from '../company/organisation'
import { isCompanyManager } from '../company/roles'

export const PROJECT_NAME_MAX = 80
export const PROJECT_DESCRIPTION_MAX = 400
export const WORKSPACE_LIMITS = { localPath: 512, defaultModel: 128, notes: 2000 }

export const WORKSPACE_PROVIDERS = {
  claude: 'Claude Code',
  codex: 'Codex',
  antigravity: 'Antigravity',
  cursor: 'Cursor',
  grok: 'Grok',
  opencode: 'OpenCode',
}

export const PROJECT_LINK_KINDS = [
  { kind: 'board', list: 'boards', heading: 'proj.linkBoards' },
  { kind: 'document', list: 'documents', heading: 'proj.linkDocs' },
  { kind: 'event', list: 'events', heading: 'proj.linkEvents' },
] as const

export function projectVisibilityMode(setting: ProjectOverview['visibilitySetting']) {
  if (!setting?.enabled) return 'hidden'
  return setting.canChange ? 'editable' : 'readonly'
}

export const isProjectRestricted = (row: { restricted?: unknown }) => row.restricted === true

export interface ProjectView {
  status: ProjectStatus
  viewerRole: string | null
  viewerId?: string | null
  members: readonly { person: { id: string }; projectRole: ProjectRole | null }[]
}

export const canManageProject = ({ viewerRole, viewerId, members }: ProjectView) =>
  isCompanyManager(viewerRole) ||
  members.some(({ person, projectRole }) => person.id === viewerId && projectRole === 'lead')

export const canEditProject = (view: ProjectView) => view.status === 'active' && canManageProject(view)

/** Who can be added: people first, then employees. */
export function projectMemberCandidates<Candidate extends Pick<ApiParticipant, 'id' | 'kind' | 'name' | 'departedAt'>>(
  participants: readonly Candidate[],
  memberIds: readonly string[],
  isAllowed: (participant: Candidate) => boolean,
): Candidate[] {
  const candidates = participants
    .filter((participant) => !participant.departedAt && !memberIds.includes(participant.id) && isAllowed(participant))
    .sort(byChineseName)
  return [...candidates.filter(({ kind }) => kind === 'human'), ...candidates.filter(({ kind }) => kind === 'agent')]
}
