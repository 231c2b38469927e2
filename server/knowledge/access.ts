import type { KnowledgeScope } from '@/core/api/knowledge/knowledge'
import { scopeKey } from '@/core/rules/knowledge/knowledge'
import type { App } from '../app'
import { headsDepartment, worksIn } from '../company/departments'
import { requireFlag } from '../company/flags'
import { leadsProject, maySeeProject, maySeeRecord } from '../company/project-access'
import type { MemberRecord } from '../company/records'
import { isManager } from '../http/membership'
import { forbidden, invalid, Refusal } from '../http/refusal'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { KnowledgeRecord, Scope } from './records'

export const COMPANY_SCOPE: Scope = { type: 'company', id: null }

export const requireKnowledge = (call: Call) =>
  requireFlag(call, call.company.id, 'kovra_knowledge_service', 'knowledge_disabled')

/** Like `found`, with the code that the client has words for. */
export function known<Value>(value: Value | undefined | null | false, code: string): Value {
  if (!value) throw new Refusal(404, 'Not found', code)
  return value
}

/** Owners and admins; for a department also its heads and those above, for a project its leads. */
export function mayReview(app: App, member: MemberRecord, { type, id }: Scope): boolean {
  if (isManager(member)) return true
  if (type === 'department') return headsDepartment(app, member, id)
  return type === 'project' && leadsProject(app, member, id)
}

export function requireReviewer(call: Call, { scope }: KnowledgeRecord): void {
  if (!mayReview(call, call.member, scope)) throw forbidden('You may not review this', 'knowledge_review_forbidden')
}

function isInScope(call: Call, scope: Scope): boolean {
  if (scope.type === 'company' || mayReview(call, call.member, scope)) return true
  if (scope.type === 'department') return worksIn(call, call.member, scope.id ?? '')
  return scope.type === 'project' && maySeeProject(call, scope.id)
}

export const documentOf = ({ db }: App, { source }: Pick<KnowledgeRecord, 'source'>) =>
  source.type === 'document' ? db.documents.get(source.id) : undefined

/** Its reviewers and its proposer, the readers of its document, and its scope once it has been published. */
export function maySeeKnowledge(call: Call, item: KnowledgeRecord): boolean {
  if (item.companyId !== call.company.id) return false
  if ([item.proposedBy, item.consentedBy].includes(call.user.id) || mayReview(call, call.member, item.scope))
    return true
  const document = documentOf(call, item)
  if (document && maySeeRecord(call, document)) return true
  return Boolean(item.publishedAt) && isInScope(call, item.scope)
}

/** The item that the address names. */
export function itemInSight(call: Call, codeOfNone = 'knowledge_item_not_found'): KnowledgeRecord {
  const item = call.db.knowledge.get(call.param('id'))
  const seen = known(item && maySeeKnowledge(call, item) && item, codeOfNone)
  requireKnowledge(call)
  return seen
}

/** A hidden project gives away neither its name nor its id. */
export function toScope(call: Call, { type, id }: Scope): KnowledgeScope {
  const { db, company } = call
  if (type === 'company' || (type === 'project' && !maySeeProject(call, id))) return { type, id: null }
  if (type === 'position') return { type, id, name: db.positions.get(pairId(company.id, id ?? ''))?.name }
  return { type, id, name: (type === 'project' ? db.projects : db.departments).get(id)?.name }
}

/** What the caller may propose into. */
export function scopesFor(call: Call): Scope[] {
  const { db, company } = call
  const isLive = ({ archivedAt }: { archivedAt: string | null }) => !archivedAt
  const all: Scope[] = [
    COMPANY_SCOPE,
    ...db.departments
      .by('company', company.id)
      .filter(isLive)
      .map(({ id }): Scope => ({ type: 'department', id })),
    ...db.positions
      .by('company', company.id)
      .filter(isLive)
      .map(({ code }): Scope => ({ type: 'position', id: code })),
    ...db.projects
      .by('company', company.id)
      .filter(({ status }) => status !== 'archived')
      .map(({ id }): Scope => ({ type: 'project', id })),
  ]
  return all.filter((scope) => isInScope(call, scope))
}

export function readScope(call: Call): Scope {
  const asked = call.body.object('scope')
  const type = (['company', 'department', 'position', 'project'] as const).find((each) => each === asked?.fields.type)
  if (!asked || !type) throw invalid('That scope is not valid', 'invalid_scope')
  const scope = { type, id: type === 'company' ? null : asked.optionalText('id') }
  if (scopesFor(call).some((offered) => scopeKey(offered) === scopeKey(scope))) return scope
  throw forbidden('You may not propose into that scope', 'knowledge_scope_denied')
}
