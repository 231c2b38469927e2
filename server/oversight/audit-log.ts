import type { Rows } from '@/core/api/common'
import type { AuditEvent, PlatformAccess } from '@/core/api/company/oversight'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { limitIn } from '../http/operator'
import { asManager } from '../http/route'
import { newestFirst, now } from '../time'

export const auditRoutes = [
  asManager('GET /kovra/admin/audit-events', (call): Rows<AuditEvent> & { nextBefore: string | null } => {
    const { db, company } = call
    const [kind, before, limit] = [call.query('kind'), call.query('before'), limitIn(call, 50)]
    const own = db.audit.by('company', company.id).filter((entry) => entry.forCompany && (!kind || entry.kind === kind))
    // Reversed first, so that of two in the same millisecond the later stands on top.
    const all = newestFirst(own.toReversed(), ({ at }) => at)
    const rest = all.slice(all.findIndex(({ id }) => id === before) + 1)
    const rows = rest.slice(0, limit).map(({ id, at, kind, detail, actorId }) => {
      const { name = null, email = null } = db.users.get(actorId) ?? {}
      return { id, at, kind, detail, actor: actorId ? { userId: actorId, name, email } : null }
    })
    return { rows, nextBefore: rest.length > limit ? (rows.at(-1)?.id ?? null) : null }
  }),

  asManager('GET /kovra/admin/platform-access', ({ company }): PlatformAccess => {
    const choice = company.policies.workProcess
    return { workProcess: { granted: false, updatedAt: null, ...choice, answered: choice !== undefined } }
  }),

  asManager('PUT /kovra/admin/platform-access', (call) => {
    const { db, company } = call
    requireFlag(call, company.id, 'kovra_work_replay')
    const granted = call.body.flag('workProcess')
    db.companies.update(company, { policies: { ...company.policies, workProcess: { granted, updatedAt: now() } } })
    audit(call, {
      kind: 'platform_access_changed',
      companyId: company.id,
      detail: { workProcess: granted },
      forCompany: true,
    })
  }),
]
