import type { BlueprintVersion, CompanyBlueprintAccess, SkillPack } from '@/core/api/platform/templates'
import type { App } from '../app'
import { companyAt } from '../http/operator'
import { asOperator } from '../http/route'
import { pairId } from '../ids'

export const blueprintOf = ({ db }: App, { id, version }: { id: string; version: number }) =>
  db.blueprints.get(pairId(id, String(version)))

const versionsOf = ({ db }: App): BlueprintVersion[] =>
  db.blueprints.all().map(({ blueprintId, ...version }) => ({ ...version, id: blueprintId }))

export function blueprintAccessOf(app: App, companyId: string): CompanyBlueprintAccess {
  const grants = app.db.blueprintGrants.by('company', companyId).filter(({ revokedAt }) => !revokedAt)
  const pins = Object.fromEntries(grants.flatMap(({ blueprintId, pin }) => (pin ? [[blueprintId, pin.version]] : [])))
  return { blueprints: versionsOf(app), granted: grants.map(({ blueprintId }) => blueprintId), pins }
}

export const blueprintRoutes = [
  asOperator('GET /admin/kovra/blueprints', (call): { blueprints: BlueprintVersion[] } => {
    const inUse = call.db.employees.all().flatMap(({ blueprint, departedAt }) => (!departedAt && blueprint) || [])
    const countOn = ({ id, version }: BlueprintVersion) =>
      inUse.filter((each) => each.id === id && each.version === version).length
    return { blueprints: versionsOf(call).map((version) => ({ ...version, activeEmployees: countOn(version) })) }
  }),
  asOperator('GET /admin/kovra/companies/:companyId/blueprints', (call) => blueprintAccessOf(call, companyAt(call).id)),
  asOperator('GET /admin/kovra/skill-packs', (call): { packs: SkillPack[] } => ({
    packs: call.db.skillPacks.all().map(({ packId, ...pack }) => ({ ...pack, id: packId })),
  })),
]
