import type { ApiParticipant } from '../../api/company/participants'
import type { ProjectRole, ProjectStatus } from '../../api/work/projects'
import { byChineseName } from '../company/organisation'
import { isCompanyManager } from '../company/roles'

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
