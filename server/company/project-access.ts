import type { App } from '../app'
import { isManager, membersOf } from '../http/membership'
import { found } from '../http/refusal'
import { type Call, recordOf } from '../http/route'
import type { Audience } from '../realtime/hub'
import type { OfCompany } from '../store/tables'
import type { CardRecord } from '../work/records'
import { flagsOf } from './flags'
import type { MemberRecord } from './records'

export function seesProject(app: App, member: MemberRecord, projectId: string | null | undefined): boolean {
  const project = app.db.projects.get(projectId)
  if (!project?.restricted || isManager(member) || project.members.some(({ id }) => id === member.userId)) return true
  return !flagsOf(app, project.companyId).kovra_project_visibility
}

/** A restricted project, with all that is in it, is there only for its members, owners and admins. */
export const maySeeProject = (call: Call, projectId: string | null | undefined) =>
  seesProject(call, call.member, projectId)

/** A card tells what its work does, so it is hidden with that work's project, on whatever board it stands. */
export const maySeeCard = (call: Call, { boardId, workItemId }: CardRecord) =>
  [call.db.boards.get(boardId), call.db.workItems.get(workItemId)].every((each) => maySeeProject(call, each?.projectId))

/** The record that the address names, if it is this company's and in no project that is hidden from the caller. */
export function recordInSight<Record extends OfCompany & { projectId?: string | null }>(
  call: Call,
  table: { get(id: string): Record | undefined },
  what: string,
): Record {
  const record = recordOf(call, table, what)
  return found(maySeeProject(call, record.projectId) && record, what)
}

/** Who hears of something that is in this project, or in none. */
export function projectAudience(
  app: App,
  { companyId, projectId }: { companyId: string; projectId?: string | null },
): Required<Audience> {
  const seeing = membersOf(app, companyId).filter((member) => seesProject(app, member, projectId))
  return { companyId, members: seeing.map(({ userId }) => userId) }
}
