// Where and on what an employee runs, as an operator sets it.
import type { AgentConfig } from '@/core/api/company/participants'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { isManagedProfile, MANAGED_ENGINE, MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { templateEnginesOf } from '@/core/rules/platform/delivery'
import { pinnableModelOptions } from '@/core/rules/platform/model-pins'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { usesPlatformModel, withinSeats } from '../company/seats'
import { computerOf } from '../computers/computers'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { requireNotMigrating } from '../employees/self-serve'
import { companyOf, place } from '../employees/staffing'
import type { Body } from '../http/body'
import { conflict } from '../http/refusal'
import { fittingComputer, requireHostedModel } from './delivery'
import { recordChange } from './named'

/** A pin ends when the company chooses another model. */
export const pinOf = ({ modelPin, config }: EmployeeRecord) =>
  modelPin && modelPin.model === config.model ? modelPin : undefined

function engineReportOf(app: App, { companyId, config }: EmployeeRecord) {
  const computer = computerOf(app, companyId, config.computerId)
  const engine = computer?.engines.find(({ id }) => id === config.engine)
  return { computer, engine, options: pinnableModelOptions(config.engine, engine?.modelCatalog) }
}

export function modelRuntimeIssueOf(app: App, employee: EmployeeRecord): PlatformEmployee['modelRuntimeIssue'] {
  if (!pinOf(employee) || employee.departedAt) return undefined
  const { computer, engine, options } = engineReportOf(app, employee)
  if (!computer) return 'computer_unavailable'
  if (computer.status === 'offline') return 'computer_offline'
  if (computer.engines.length === 0) return 'awaiting_report'
  if (!engine) return 'engine_unavailable'
  return options.length === 0 ? 'upgrade_required' : undefined
}

function toolsIn(app: App, employee: EmployeeRecord, body: Body): string[] {
  const tools = [...new Set(body.texts('tools', 100))]
  const flags = flagsOf(app, employee.companyId)
  const mayGive = (tool: string) =>
    templateOf(app, employee)?.eligibleTools?.includes(tool) &&
    (tool !== 'wechat' || flags.kovra_wechat) &&
    (tool !== 'phone' || flags.kovra_phone)
  const refused = tools.find((tool) => !employee.config.tools?.includes(tool) && !mayGive(tool))
  if (refused) throw conflict(`模板或企业开关不允许工具 ${refused}。`, 'tool_not_allowed')
  return tools
}

function checkEngine(app: App, employee: EmployeeRecord, engine: string): void {
  if (!templateEnginesOf(templateOf(app, employee)).includes(engine))
    throw conflict('这个模板不允许所选的引擎。', 'engine_not_allowed')
  if (engine !== MANAGED_ENGINE && !companyOf(app, employee).policies.engines?.includes(engine))
    throw conflict('这家企业还没有开通所选的引擎，先到「电脑 → 可用引擎」开通。', 'engine_not_enabled')
}

function configIn(app: App, employee: EmployeeRecord, body: Body): AgentConfig {
  const config = { ...employee.config, configLocked: body.flag('configLocked', employee.config.configLocked ?? false) }
  if (body.has('tools')) config.tools = toolsIn(app, employee, body)
  const engine = body.optionalText('engine')
  if (engine && engine !== config.engine) {
    checkEngine(app, employee, engine)
    Object.assign(config, { engine, engineInherit: false, providerProfile: null, model: null, fastModel: null })
  }
  if ('providerProfile' in body.fields) {
    // `null` says only "the company's own": which of its accounts that is stays as the company chose.
    const own = isManagedProfile(config.providerProfile) ? null : config.providerProfile
    config.providerProfile = body.oneOf('providerProfile', [MANAGED_PROFILE, null]) ?? own
  }
  for (const name of ['model', 'fastModel'] as const)
    if (name in body.fields) config[name] = body.optionalText(name, 200)
  return config
}

function pinIn(app: App, before: EmployeeRecord, after: EmployeeRecord, body: Body): EmployeeRecord['modelPin'] {
  const { model } = after.config
  const setsEffort = 'reasoningEffort' in body.fields
  if (!('model' in body.fields) && !setsEffort) return pinOf(after)
  const reasoningEffort = setsEffort
    ? body.optionalText('reasoningEffort')
    : ((model && pinOf(before)?.reasoningEffort) ?? null)
  const option = engineReportOf(app, after).options.find(({ id }) => id === model)
  if (model && !option) throw conflict('The computer does not offer this model', 'engine_model_not_supported')
  if (reasoningEffort && !option?.reasoningEfforts.includes(reasoningEffort))
    throw conflict('The model does not offer this effort', 'engine_effort_not_supported')
  return model ? { model, reasoningEffort } : undefined
}

export function configureEmployee(app: App, employee: EmployeeRecord, body: Body): void {
  const { db } = app
  const { companyId } = employee
  const config = configIn(app, employee, body)
  const computerId = body.optionalText('computerId') ?? config.computerId
  const moves = computerId && computerId !== config.computerId
  const changesEngine = config.engine !== employee.config.engine
  let next: EmployeeRecord = { ...employee, config }

  if (usesPlatformModel(next) && !usesPlatformModel(employee) && !flagsOf(app, companyId).kovra_managed_gateway)
    throw conflict('platform model gateway is disabled')
  if (moves || changesEngine) requireNotMigrating(app, employee)
  if (moves) {
    const runtime = body.oneOf('runtime', ['local_byoa', 'hosted_byoa', null]) ?? undefined
    const wanted = { computerId, runtime, providerProfile: config.providerProfile ?? null }
    next = place(app, next, fittingComputer(app, companyId, templateOf(app, employee), wanted), { source: 'platform' })
  } else {
    requireHostedModel(db.computers.get(computerId)?.kind, config.providerProfile)
    withinSeats(app, companyOf(app, employee), () => db.employees.put(next))
  }
  // A move falls back to the computer's own engine, which must not pass for the one that was asked for.
  const wanted = changesEngine || pinOf(employee) ? config.engine : next.config.engine
  if ((moves || changesEngine) && computerId && engineReportOf(app, next).engine?.id !== wanted)
    throw conflict('目标电脑没有上报这个引擎，先在那台电脑上装好。', 'employee_computer_incompatible')

  db.employees.update(next, { modelPin: pinIn(app, employee, next, body) })
  recordChange(app, employee, 'employee_config_changed', { changes: body.fields })
}
