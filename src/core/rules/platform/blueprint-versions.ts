// Which version of a template an employee may be given, and what its parameters then need.
import type {
  BlueprintStatus,
  BlueprintVersion,
  CompanyBlueprintAccess,
  TemplateParameter,
} from '../../api/platform/templates'
import { lookUp } from '../values'

export const GENERAL_BLUEPRINT_ID = 'bp-kovra-general'

export type ParamValues = Record<string, string>
type Versioned = Pick<BlueprintVersion, 'id' | 'version' | 'status'>

export const isUsableVersionStatus = (status: BlueprintStatus) => status === 'active' || status === 'deprecated'

/** Newest first. */
export const usableBlueprintVersions = <Version extends Versioned>(versions: readonly Version[], id: string) =>
  versions.filter((each) => each.id === id && isUsableVersionStatus(each.status)).sort((a, b) => b.version - a.version)

/** The version that a new employee would get: none under a pin that is no longer usable. */
export const targetBlueprintVersion = <Version extends Versioned>(
  versions: readonly Version[],
  id: string,
  pin?: number,
) => usableBlueprintVersions(versions, id).find(({ version, status }) => (pin ? version === pin : status === 'active'))

/** By template, the version that its employees should be on: the pinned one, even if retired, else the newest active one. */
export function latestBlueprintVersions({ blueprints, pins = {} }: Omit<CompanyBlueprintAccess, 'granted'>) {
  const latest = new Map<string, number>()
  for (const { id, version, status } of blueprints)
    if (status === 'active') latest.set(id, Math.max(version, latest.get(id) ?? 0))
  return new Map([...latest, ...Object.entries(pins)])
}

export const versionChoices = (versions: readonly Versioned[], id: string, current: number, pin?: number) =>
  usableBlueprintVersions(versions, id)
    .filter(
      ({ version, status }) =>
        version !== current && (pin ? version === pin : version < current || status === 'active'),
    )
    .map(({ version, status }) => ({ version, status, direction: version > current ? 'upgrade' : 'rollback' }) as const)

export const paramValue = (values: ParamValues, name: string) => lookUp(values, name)?.trim() ?? ''

export const changedParams = (
  parameters: readonly TemplateParameter[],
  saved: ParamValues,
  edited: ParamValues,
): ParamValues =>
  Object.fromEntries(
    parameters
      .filter(({ name }) => Object.hasOwn(edited, name) && paramValue(edited, name) !== paramValue(saved, name))
      .map(({ name }) => [name, paramValue(edited, name)]),
  )

export const filledParams = (parameters: readonly TemplateParameter[], values: ParamValues) =>
  changedParams(parameters, {}, values)

export const missingRequiredParams = (version: Pick<BlueprintVersion, 'parameters'> | undefined, saved: ParamValues) =>
  version?.parameters.filter(({ name, required }) => required && !paramValue(saved, name)) ?? []
