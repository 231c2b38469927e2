import type { App } from '../app'
import type { OpenCall } from '../http/route'
import { newId } from '../ids'
import { now } from '../time'
import type { AuditRecord } from './records'

type AuditEntry = Pick<AuditRecord, 'kind' | 'companyId'> & Partial<Omit<AuditRecord, 'id'>>

/** Call it in the write of the change. Given a request, the actor is whoever is signed in; `null` is the system. */
export function audit(app: App & Partial<Pick<OpenCall, 'identity'>>, entry: AuditEntry): AuditRecord {
  const { actorId = app.identity?.user.id ?? null, objectId = null, detail = null, forCompany = false } = entry
  const { kind, companyId, at = now() } = entry
  return app.db.audit.put({ id: newId('audit-'), kind, companyId, actorId, objectId, detail, forCompany, at })
}
