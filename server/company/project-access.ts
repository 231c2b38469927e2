import type { App } from '../app'
import { isManager, membersOf } from '../http/membership'
import { found } from '../http/refusal'
import { type Call, recordOf } from '../http/route'
import type { OfCompany } from '../store/tables'
import type { CardRecord } from '../work/records'
import { flagsOf } from './flags'
import type { MemberRecord } from './records'

export function seesProject(app: App, member: MemberRecord, projectId: string | null | undefined): boolean {
  const project = app.db.projects.get(projectId)
  if (!project?.restricted || isManager(member) || project.members.some(({ id }) => id === member.userId)) return true
  return !flagsOf(app, project.companyId).kovra_project_visibility
}

export const leadsProject = ({ db }: App, { userId }: MemberRecord, projectId: string | null | undefined): boolean =>
  db.projects.get(projectId)?.members.some(({ id, role }) => id === userId && role === 'lead') ?? false

/** A restricted project, with all that is in it, is there only for its members, owners and admins. */
export const maySeeProject = (call: Call, projectId: string | null | undefined) =>
  seesProject(call, call.member, projectId)

/** For whoever may see what stands in it, such as an author, but perhaps not the project itself. */
export const projectInSight = (call: Call, projectId: string | null | undefined) =>
  maySeeProject(call, projectId) ? call.db.projects.get(projectId) : undefined

/** What may stand in a project, or be kept to the members of one chat. */
interface Placed extends Pick<OfCompany, 'companyId'> {
  id?: string
  projectId?: string | null
  onlyInChat?: string
}

/** A document or an event stays its author's, whatever becomes of its project. */
const isAuthor = ({ db }: App, { userId }: MemberRecord, id: string | undefined) =>
  (db.documents.get(id) ?? db.events.get(id))?.createdBy === userId

const seesRecord = (app: App, member: MemberRecord, { id, projectId, onlyInChat }: Placed) =>
  (seesProject(app, member, projectId) || isAuthor(app, member, id)) &&
  (!onlyInChat || Boolean(app.db.conversations.get(onlyInChat)?.members.includes(member.userId)))

export const maySeeRecord = (call: Call, record: Placed) =>
  record.companyId === call.company.id && seesRecord(call, call.member, record)

/** A card tells what its work does, so it is hidden with that work's project, on whatever board it stands. */
export const seesCard = (app: App, member: MemberRecord, { boardId, workItemId }: CardRecord) =>
  [app.db.boards.get(boardId), app.db.workItems.get(workItemId)].every((each) =>
    seesProject(app, member, each?.projectId),
  )
export const maySeeCard = (call: Call, card: CardRecord) => seesCard(call, call.member, card)

/** The record that the address names, or another `id`, if the caller may see it. */
export function recordInSight<Record extends OfCompany & Placed>(
  call: Call,
  table: { get(id: string): Record | undefined },
  what: string,
  id?: string,
): Record {
  const record = recordOf(call, table, what, id)
  return found(maySeeRecord(call, record) && record, what)
}

/** Who hears of something that is in this project, or in none. */
export function projectAudience(app: App, record: Placed) {
  const { companyId } = record
  const seeing = membersOf(app, companyId).filter((member) => seesRecord(app, member, record))
  return { companyId, members: seeing.map(({ userId }) => userId) }
}
