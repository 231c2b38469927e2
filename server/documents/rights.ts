import type { App } from '../app'
import { worksIn } from '../company/departments'
import { flagsOf } from '../company/flags'
import type { MemberRecord } from '../company/records'
import { isManager } from '../http/membership'
import { forbidden } from '../http/refusal'
import type { Call } from '../http/route'
import type { DocumentRecord } from './records'

/** Oldest first. */
export const versionsOf = ({ db }: App, { id, companyId }: DocumentRecord) =>
  db.knowledge.by('company', companyId).filter(({ source }) => source.type === 'document' && source.id === id)

export const holdsKnowledge = (app: App, document: DocumentRecord) =>
  versionsOf(app, document).some(({ status }) => status === 'published') &&
  flagsOf(app, document.companyId).kovra_knowledge_service

export const mayManage = (member: MemberRecord, { createdBy }: DocumentRecord) =>
  createdBy === member.userId || isManager(member)

/** For someone who sees the document. */
export function mayEdit(app: App, member: MemberRecord, document: DocumentRecord): boolean {
  const { editors } = document
  if (mayManage(member, document) || editors?.mode === 'company') return true
  if (!editors) return !holdsKnowledge(app, document)
  return editors.userIds.includes(member.userId) || editors.departmentIds.some((id) => worksIn(app, member, id))
}

export function requireEditor(call: Call, document: DocumentRecord): void {
  if (!mayEdit(call, call.member, document)) throw forbidden('You may only read this document', 'document_read_only')
}
