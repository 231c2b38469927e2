// What a template gives an employee, once its parameters are filled in.
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { missingRequiredParams, type ParamValues, paramValue } from '@/core/rules/platform/blueprint-versions'
import { parseIdList } from '@/core/rules/platform/delivery'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import type { EmployeeRecord, SkillRecord } from '../employees/records'
import type { Body } from '../http/body'
import { memberOf } from '../http/membership'
import { invalid } from '../http/refusal'
import { pairId } from '../ids'
import { now } from '../time'

const MAX_PARAM_LENGTH = 4000

export function paramsIn(body: Body): ParamValues {
  const params = body.object('params')
  if (!params) return {}
  return Object.fromEntries(
    Object.keys(params.fields).map((name) => [name, params.rawText(name, MAX_PARAM_LENGTH).trim()]),
  )
}

/** Only `given` is checked for members: one who has left since must not block a change that doesn't name them. */
export function checkParams(
  app: App,
  companyId: string,
  template: BlueprintVersion,
  saved: ParamValues,
  given: ParamValues,
): void {
  for (const [name, value] of Object.entries(given)) {
    const parameter = template.parameters.find((each) => each.name === name)
    if (!parameter) throw invalid(`这个模板版本没有参数「${name}」。`, 'unknown_parameter')
    if (parameter.kind === 'members' && parseIdList(value).some((id) => !memberOf(app, companyId, id)))
      throw invalid('A parameter names somebody who is no member', 'parameter_not_member')
  }
  if (missingRequiredParams(template, { ...saved, ...given }).length > 0)
    throw invalid('A required parameter has no value', 'missing_parameter')
}

export function contentOf(app: App, template: BlueprintVersion, params: ParamValues) {
  const fill = (text: string, member: (id: string) => string) =>
    text.replace(/\{\{\s*([\w-]+)\s*\}\}/g, (placeholder, name: string) => {
      const parameter = template.parameters.find((each) => each.name === name)
      if (!parameter) return placeholder
      const value = paramValue(params, name)
      return parameter.kind === 'members' ? parseIdList(value).map(member).join('、') : value
    })
  const byName = (id: string) => nameOf(app, id) || id
  return {
    role: fill(template.roleTemplate ?? template.name, byName),
    systemPrompt: fill(`${template.personaTemplate}\n\n${template.responsibilityTemplate}`, byName).trim(),
    // Members stay ids in files: a file that changed with somebody's name would look edited by the employee.
    files: new Map(Object.entries(template.skillProfile).map(([path, text]) => [path, fill(text, (id) => `@${id}`)])),
  }
}

export const skillAt = ({ db }: App, { id }: EmployeeRecord, path: string) => db.skills.get(pairId(id, path))

export function writeSkill(
  { db }: App,
  employee: EmployeeRecord,
  path: string,
  body: string,
  origin: SkillRecord['origin'],
): void {
  const { id: employeeId, companyId } = employee
  db.skills.put({ id: pairId(employeeId, path), companyId, employeeId, path, body, origin, updatedAt: now() })
}
