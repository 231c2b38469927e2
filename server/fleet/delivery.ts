import type { DeliveryOrder } from '@/core/api/platform/employees'
import { isMultiSlotComputer } from '@/core/rules/computers/computer-choices'
import { isManagedProfile } from '@/core/rules/employees/engines'
import { isUsableVersionStatus } from '@/core/rules/platform/blueprint-versions'
import { browserRequirement, checkTemplatePrograms, runtimeOn } from '@/core/rules/platform/delivery'
import type { App } from '../app'
import type { CompanyRecord } from '../company/records'
import { computerOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import type { EmployeeRecord } from '../employees/records'
import { hire, type Occasion } from '../employees/staffing'
import { conflict } from '../http/refusal'
import { pairId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import type { BlueprintRecord } from '../templates/records'
import { checkParams, contentOf, writeSkill } from './template-content'

/** A version that the company's grant allows: the pinned one, else one that is active. */
export function deliverableVersion(app: App, company: { id: string }, id: string, version: number): BlueprintRecord {
  const grant = app.db.blueprintGrants.get(pairId(company.id, id))
  if (!grant || grant.revokedAt) throw conflict('blueprint is not granted')
  const template = blueprintOf(app, { id, version })
  if (!grant.pin) {
    if (template?.status !== 'active') throw conflict('active blueprint version not found')
    return template
  }
  if (grant.pin.version !== version) throw conflict('The grant is held to another version', 'blueprint_version_pinned')
  if (!template || !isUsableVersionStatus(template.status))
    throw conflict('The pinned version is gone', 'pinned_version_unavailable')
  return template
}

const mismatch = () => conflict('computer does not match the company and runtime')

export function requireHostedModel(kind: string | undefined, providerProfile: string | null | undefined): void {
  if (kind === 'vps' && !isManagedProfile(providerProfile)) throw conflict('hosted employees require a platform model')
}

/** The computer that an employee of this template may be put on. */
export function fittingComputer(
  app: App,
  companyId: string,
  template: BlueprintRecord | undefined,
  wanted: Pick<DeliveryOrder, 'computerId' | 'runtime' | 'providerProfile'>,
): ComputerRecord {
  const computer = computerOf(app, companyId, wanted.computerId)
  if (!computer || computer.kind === 'cloud') throw mismatch()
  const { id, kind, engines, placement } = computer
  const runtime = runtimeOn(kind)
  const profile = template?.runtimeProfile
  if (runtime !== (wanted.runtime ?? runtime) || (profile && !profile.runtimes.includes(runtime))) throw mismatch()
  requireHostedModel(kind, wanted.providerProfile)
  if (browserRequirement(profile?.imageVariant, runtime, engines) === 'required_missing')
    throw conflict('this blueprint requires a browser-enabled computer')
  const programs = checkTemplatePrograms(template?.programs, runtime, engines)
  if (programs.verdict === 'required_missing')
    throw conflict(`这台电脑缺少模板需要的本机程序：${programs.missing.join('、')}。`, 'programs_missing')
  const takesOne =
    placement?.role === 'vm_guest' ||
    (kind === 'vps' && !isMultiSlotComputer({ name: id, placement, detectedEngines: engines }))
  if (takesOne && staffOn(app, computer).length > 0)
    throw conflict('这台电脑上已有一名在职员工，它同一时间只跑一名。', 'computer_occupied')
  return computer
}

/** It answers by the same script as the others of its template's family. */
function tradeOf({ db }: App, { blueprintId, derivedFrom }: BlueprintRecord): Partial<EmployeeRecord> {
  const peer = db.employees.all().find(({ blueprint }) => blueprint?.id === (derivedFrom?.id ?? blueprintId))
  return peer ? { trade: peer.trade } : {}
}

export function deliverEmployee(
  app: App,
  company: CompanyRecord,
  order: DeliveryOrder,
  occasion: Occasion = {},
): EmployeeRecord {
  const { blueprintId, version, name, providerProfile, params = {} } = order
  const template = deliverableVersion(app, company, blueprintId, version)
  const { generalBase, modelSource } = template.runtimeProfile ?? {}
  const computer = fittingComputer(app, company.id, template, order)
  const source = isManagedProfile(providerProfile) ? 'platform' : 'byok'
  if (computer.kind !== 'vps' && modelSource && !modelSource.includes(source))
    throw conflict('这个模板不允许所选的模型来源。', 'model_source_not_allowed')
  checkParams(app, company.id, template, {}, params)

  const { role, systemPrompt, files } = contentOf(app, template, params)
  const employee = hire(
    app,
    company,
    {
      ...tradeOf(app, template),
      name,
      role: (generalBase && order.role) || role,
      managedBy: 'platform',
      blueprint: { id: blueprintId, version, params },
      config: {
        computerId: computer.id,
        providerProfile,
        systemPrompt,
        tools: template.toolProfile.tools,
        model: template.modelPolicy.model,
        fastModel: template.modelPolicy.fastModel,
        configLocked: true,
        ...(generalBase && { generalBase, jobDescription: order.jobDescription }),
      },
    },
    { source: 'platform', ...occasion },
  )
  for (const [path, body] of files) writeSkill(app, employee, path, body, 'template')
  return employee
}
