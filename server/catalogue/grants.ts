import type { BlueprintEmployeeRow, CompanyBlueprintGrant, GrantPinResult } from '@/core/api/platform/rollout'
import { isUsableVersionStatus } from '@/core/rules/platform/blueprint-versions'
import type { App } from '../app'
import { audit } from '../company/audit'
import { computerName } from '../fleet/computer-views'
import { companyAt } from '../http/operator'
import { conflict, found } from '../http/refusal'
import { asOperator, type OpenCall } from '../http/route'
import { pairId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import { now } from '../time'
import { templateAt } from './versions'

const GRANTS = '/admin/kovra/blueprints/:id/grants'

function liveGrant({ db }: App, companyId: string, blueprintId: string) {
  const grant = db.blueprintGrants.get(pairId(companyId, blueprintId))
  return grant?.revokedAt ? undefined : grant
}

function grantAt(call: OpenCall) {
  const grant = liveGrant(call, companyAt(call).id, templateAt(call))
  if (!grant) throw conflict('This company holds no grant of the template', 'grant_not_found')
  return grant
}

function nameOfComputer({ db }: App, id: string | null | undefined): string | undefined {
  const computer = db.computers.get(id)
  return computer && computerName(computer)
}

/** Without those that have departed. */
export const employeesOfTemplate = (app: App, blueprintId: string): BlueprintEmployeeRow[] =>
  app.db.employees.all().flatMap(({ id, name, companyId, blueprint, managedBy, config, departedAt }) =>
    blueprint?.id !== blueprintId || departedAt
      ? []
      : {
          id,
          name,
          companyId,
          companyName: app.db.companies.get(companyId)?.name ?? companyId,
          version: blueprint.version,
          pinnedVersion: liveGrant(app, companyId, blueprintId)?.pin?.version,
          managedBy,
          providerProfile: config.providerProfile,
          computerName: nameOfComputer(app, config.computerId),
        },
  )

export const grantRoutes = [
  asOperator('GET /admin/kovra/blueprints/:id/employees', (call): { employees: BlueprintEmployeeRow[] } => ({
    employees: employeesOfTemplate(call, templateAt(call)),
  })),

  asOperator(`GET ${GRANTS}`, (call): { grants: CompanyBlueprintGrant[] } => {
    const id = templateAt(call)
    const grants = call.db.blueprintGrants.all().filter(({ blueprintId }) => blueprintId === id)
    return {
      grants: grants.map(({ companyId, grantedAt, revokedAt, pin }) => ({
        companyId,
        companyName: call.db.companies.get(companyId)?.name,
        grantedAt,
        revokedAt,
        pinnedVersion: pin?.version,
        pinnedAt: pin?.at,
      })),
    }
  }),

  asOperator(`POST ${GRANTS}`, (call) => {
    const blueprintId = templateAt(call)
    const companyId = found(call.db.companies.get(call.body.text('companyId')), 'Company').id
    if (liveGrant(call, companyId, blueprintId)) return
    if (!call.db.blueprints.by('blueprint', blueprintId).some(({ status }) => status === 'active'))
      throw conflict('active blueprint version not found')
    const id = pairId(companyId, blueprintId)
    call.db.blueprintGrants.put({ id, companyId, blueprintId, grantedAt: now(), revokedAt: null, pin: null })
    audit(call, { kind: 'blueprint_granted', companyId, objectId: blueprintId, detail: { blueprintId } })
  }),

  asOperator(`DELETE ${GRANTS}/:companyId`, (call) => {
    const { companyId, blueprintId } = call.db.blueprintGrants.update(grantAt(call), { revokedAt: now(), pin: null })
    audit(call, { kind: 'blueprint_grant_revoked', companyId, objectId: blueprintId, detail: { blueprintId } })
  }),

  asOperator(`PUT ${GRANTS}/:companyId/pin`, (call): GrantPinResult => {
    const grant = grantAt(call)
    const { companyId, blueprintId } = grant
    const version = call.body.optionalNumber('version', 1, Infinity)
    if (version && !isUsableVersionStatus(blueprintOf(call, { id: blueprintId, version })?.status ?? 'retired'))
      throw conflict('Only an active or a deprecated version can be pinned', 'pin_version_unavailable')
    call.db.blueprintGrants.update(grant, { pin: version ? { version, at: now() } : null })
    audit(call, { kind: 'blueprint_grant_pinned', companyId, objectId: blueprintId, detail: { blueprintId, version } })
    const offPin = employeesOfTemplate(call, blueprintId).filter(
      (row) => row.companyId === companyId && row.version !== (version ?? row.version),
    )
    return { pinnedVersion: version, employeesOffPin: offPin.length }
  }),
]
