// Upgrade, rollback, rebind, new parameters and alignment are one change: to another template, version or values.
//
// 1. Only what was previewed is applied, once, and only while the employee and its files are as they were then.
// 2. A file that the employee touched stays as it is, unless it was chosen to be overwritten; then it is backed up.
// 3. Work methods, memories and the values that parameters have already are never changed with the template.
import type { ConflictChoices, EmployeeChangePreview } from '@/core/api/platform/employees'
import {
  changedParams,
  GENERAL_BLUEPRINT_ID,
  isUsableVersionStatus,
  type ParamValues,
  paramValue,
  targetBlueprintVersion,
} from '@/core/rules/platform/blueprint-versions'
import { checkTemplatePrograms, runtimeOn, templateEnginesOf } from '@/core/rules/platform/delivery'
import { supportsModelPin } from '@/core/rules/platform/model-pins'
import type { App } from '../app'
import { requireWorking } from '../company/participants'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { skillsOf } from '../employees/work-methods'
import { conflict, found, invalid } from '../http/refusal'
import { hashOf, newId, newSecret, pairId } from '../ids'
import { blueprintOf } from '../templates/blueprints'
import type { BlueprintRecord } from '../templates/records'
import { fromNow, HOUR, hasPassed } from '../time'
import { deliverableVersion } from './delivery'
import { recordChange, requireDelivered } from './named'
import { pinOf } from './runtime-config'
import { compareSkills } from './skill-changes'
import { checkParams, contentOf, skillAt, writeSkill } from './template-content'

const PREVIEW_LASTS_MS = 2 * HOUR

export interface TemplateChange {
  kind:
    | 'employee_upgraded'
    | 'employee_rolled_back'
    | 'employee_blueprint_rebound'
    | 'employee_params_changed'
    | 'employee_self_serve_aligned'
  employee: EmployeeRecord
  target: BlueprintRecord
  /** The values that it adds or alters. */
  params: ParamValues
  unrelated?: boolean
}

const bindingOf = (employee: EmployeeRecord) => found(requireDelivered(requireWorking(employee)).blueprint, 'Template')

function moveTo(app: App, change: TemplateChange): TemplateChange {
  const { employee, target } = change
  const saved = bindingOf(employee).params
  checkParams(app, employee.companyId, target, saved, change.params)
  const params = changedParams(target.parameters, saved, change.params)
  if (Object.keys(params).some((name) => paramValue(saved, name)))
    throw conflict('A parameter that has a value keeps it', 'parameter_locked')
  const { engine } = employee.config
  if (engine && supportsModelPin(engine) && !templateEnginesOf(target).includes(engine))
    throw conflict('目标模板不允许这名员工当前的运行引擎，先在「运行配置」里换引擎。', 'engine_not_allowed')
  return { ...change, params }
}

export function versionChange(
  app: App,
  employee: EmployeeRecord,
  version: number,
  params: ParamValues,
): TemplateChange {
  const { id, version: current } = bindingOf(employee)
  if (version === current) throw conflict('It is on that version already', 'same_version')
  const isRollback = version < current
  const isPinned = app.db.blueprintGrants.get(pairId(employee.companyId, id))?.pin
  const target =
    isRollback && !isPinned
      ? blueprintOf(app, { id, version })
      : deliverableVersion(app, { id: employee.companyId }, id, version)
  if (!target || !isUsableVersionStatus(target.status))
    throw conflict('That version cannot be gone back to', 'rollback_target_unavailable')
  return moveTo(app, { kind: isRollback ? 'employee_rolled_back' : 'employee_upgraded', employee, target, params })
}

export function rebinding(
  app: App,
  employee: EmployeeRecord,
  id: string,
  version: number,
  params: ParamValues,
): TemplateChange {
  const current = bindingOf(employee).id
  if (id === current) throw conflict('It is on that template already', 'same_version')
  const target = deliverableVersion(app, { id: employee.companyId }, id, version)
  const derives = (child: string, parent: string) =>
    app.db.blueprints.by('blueprint', child).some(({ derivedFrom }) => derivedFrom?.id === parent)
  const unrelated = !derives(id, current) && !derives(current, id)
  return moveTo(app, { kind: 'employee_blueprint_rebound', employee, target, params, unrelated })
}

export function paramsChange(app: App, employee: EmployeeRecord, given: ParamValues): TemplateChange {
  const saved = bindingOf(employee).params
  const target = found(templateOf(app, employee), 'Template')
  checkParams(app, employee.companyId, target, saved, given)
  return { kind: 'employee_params_changed', employee, target, params: changedParams(target.parameters, saved, given) }
}

export function alignment(app: App, employee: EmployeeRecord): TemplateChange {
  if (requireWorking(employee).blueprint) throw conflict('这名员工已经有模板了。', 'already_aligned')
  const versions = app.db.blueprints.by('blueprint', GENERAL_BLUEPRINT_ID)
  const newest = targetBlueprintVersion(
    versions.map((each) => ({ ...each, id: GENERAL_BLUEPRINT_ID })),
    GENERAL_BLUEPRINT_ID,
  )
  const target = newest && blueprintOf(app, newest)
  if (!target) throw conflict('active blueprint version not found')
  return { kind: 'employee_self_serve_aligned', employee, target, params: {} }
}

/** Within one template, the tools that an operator added or took away stay so. */
function toolsAfter({ employee, target, kind }: TemplateChange, source: BlueprintRecord | undefined): string[] {
  const [own, offered] = [employee.config.tools ?? [], target.toolProfile.tools]
  if (kind === 'employee_blueprint_rebound') return offered
  const before = source?.toolProfile.tools ?? []
  const stays = (tool: string) =>
    !source || offered.includes(tool) || (!before.includes(tool) && target.eligibleTools?.includes(tool))
  return [...own.filter(stays), ...offered.filter((tool) => !before.includes(tool) && !own.includes(tool))]
}

const previewedFieldsOf = ({ role, config, blueprint }: EmployeeRecord) => ({
  role,
  system_prompt: config.systemPrompt,
  job_description: config.jobDescription,
  tools: config.tools,
  model: config.model,
  fast_model: config.fastModel,
  blueprint_id: blueprint?.id,
  blueprint_version: blueprint?.version,
  blueprint_params: blueprint?.params ?? {},
})

function diffOf(before: EmployeeRecord, after: EmployeeRecord): EmployeeChangePreview['diff'] {
  const was = new Map(Object.entries(previewedFieldsOf(before)))
  return Object.fromEntries(
    Object.entries(previewedFieldsOf(after))
      .map(([field, value]) => [field, { before: was.get(field) ?? null, after: value ?? null }] as const)
      .filter(([, sides]) => JSON.stringify(sides.before) !== JSON.stringify(sides.after)),
  )
}

function planOf(app: App, change: TemplateChange) {
  const { employee, target, kind } = change
  const { config, blueprint } = employee
  const source = templateOf(app, employee)
  const params = { ...blueprint?.params, ...change.params }
  const { role, systemPrompt, files } = contentOf(app, target, params)
  const generalBase = target.runtimeProfile?.generalBase
  const follows = (model: 'model' | 'fastModel') =>
    pinOf(employee) || target.modelPolicy[model] === source?.modelPolicy[model]
      ? config[model]
      : target.modelPolicy[model]
  const next: EmployeeRecord = {
    ...employee,
    // On the general base, the job is the company's to name.
    role: (generalBase && kind !== 'employee_blueprint_rebound' && employee.role) || role,
    blueprint: { id: target.blueprintId, version: target.version, params },
    config: {
      ...config,
      systemPrompt,
      generalBase,
      jobDescription: blueprint ? config.jobDescription : config.systemPrompt || config.jobDescription,
      tools: toolsAfter(change, source),
      model: follows('model'),
      fastModel: follows('fastModel'),
    },
  }

  const own = skillsOf(app, employee)
  if (own.some(({ origin, path }) => origin === 'learned' && files.has(path)))
    throw conflict('The template has a file where a work method stands', 'skill_conflict')
  const current = new Map(own.map(({ path, body }) => [path, body]))
  const written = source && blueprint ? contentOf(app, source, blueprint.params).files : new Map()
  const stored = own.filter(({ origin }) => origin !== 'learned')
  const fingerprint = hashOf(JSON.stringify([kind, employee, next, stored, [...files]]))
  return { next, files, skills: compareSkills(written, current, files), fingerprint }
}

type Plan = ReturnType<typeof planOf>

function choicesFor({ skills }: Plan, given: ConflictChoices): ConflictChoices {
  if (Object.keys(given).some((path) => !skills.conflicts.includes(path)))
    throw invalid('A choice is for a file that has no conflict', 'invalid_conflict_choice')
  return Object.fromEntries(skills.conflicts.map((path) => [path, given[path] === 'overwrite' ? 'overwrite' : 'keep']))
}

function carryOut(
  app: App,
  { employee, kind, params }: TemplateChange,
  { next, files, skills }: Plan,
  choices: ConflictChoices,
): void {
  const backups = `backups/skills/${newId('')}`
  for (const path of [...skills.add, ...skills.update, ...skills.keep, ...skills.remove]) {
    if (choices[path] === 'keep' || skills.modified.includes(path)) continue
    const [current, incoming] = [skillAt(app, employee, path), files.get(path)]
    if (current && choices[path])
      writeSkill(app, employee, `${backups}/${path.replace(/^skills\//, '')}`, current.body, 'own')
    if (incoming !== undefined) writeSkill(app, employee, path, incoming, 'template')
    else if (current) app.db.skills.remove(current)
  }
  recordChange(app, app.db.employees.put(next), kind, {
    fromBlueprintId: employee.blueprint?.id,
    fromVersion: employee.blueprint?.version,
    blueprintId: next.blueprint?.id,
    version: next.blueprint?.version,
    params: Object.keys(params),
    choices,
  })
}

export function previewChange(app: App, change: TemplateChange, given: ConflictChoices): EmployeeChangePreview {
  const { changePreviews, computers } = app.db
  const { employee, target, kind, params, unrelated } = change
  const { companyId } = employee
  const plan = planOf(app, change)
  const { skills, fingerprint } = plan
  const choices = choicesFor(plan, given)
  const previewToken = newSecret()
  changePreviews.remove(changePreviews.by('company', companyId).filter(({ expiresAt }) => hasPassed(expiresAt)))
  changePreviews.put({
    id: hashOf(previewToken),
    companyId,
    fingerprint,
    choices,
    expiresAt: fromNow(PREVIEW_LASTS_MS),
  })
  const computer = computers.get(employee.config.computerId)
  const backedUp = skills.conflictDetails.filter(({ path, current }) => current && choices[path] === 'overwrite')
  return {
    diff: diffOf(employee, plan.next),
    skills,
    choices,
    backup: { paths: backedUp.map(({ path }) => path) },
    programs: checkTemplatePrograms(target.programs, runtimeOn(computer?.kind), computer?.engines),
    [kind === 'employee_params_changed' ? 'paramsChanged' : 'paramsAdded']: Object.keys(params),
    previewToken,
    unrelated,
  }
}

export function confirmChange(app: App, change: TemplateChange, token: string | null, given: ConflictChoices): void {
  if (!token) throw conflict('Preview the change first', 'preview_required')
  const plan = planOf(app, change)
  const preview = app.db.changePreviews.get(hashOf(token))
  if (preview?.fingerprint !== plan.fingerprint || hasPassed(preview.expiresAt))
    throw conflict('The employee has changed since the preview', 'stale_preview')
  const choices = choicesFor(plan, given)
  if (plan.skills.conflicts.some((path) => choices[path] !== preview.choices[path]))
    throw conflict('The choices differ from the preview', 'choices_changed')
  app.db.changePreviews.remove(preview)
  carryOut(app, change, plan, choices)
}

/** For a batch, in which nobody looks at a preview. A refusal comes before anything is written. */
export function upgradeKeepingFiles(app: App, employee: EmployeeRecord, version: number): { keptFiles: number } {
  const change = versionChange(app, employee, version, {})
  const plan = planOf(app, change)
  carryOut(app, change, plan, choicesFor(plan, {}))
  return { keptFiles: plan.skills.conflicts.length }
}
