// Whether a computer has what a template needs.
import type { DetectedEngine } from '../../api/computers/computers'
import type { BlueprintVersion, RuntimeLocation, TemplateProgram } from '../../api/platform/templates'
import { MANAGED_ENGINE } from '../employees/engines'

type Engines = readonly DetectedEngine[] | null | undefined

export const RUNTIME_COMPUTER_KINDS = { local_byoa: 'local', hosted_byoa: 'vps' } as const
export const runtimeOn = (kind: string | undefined): RuntimeLocation => (kind === 'vps' ? 'hosted_byoa' : 'local_byoa')

export const templateEnginesOf = (template: BlueprintVersion | undefined) =>
  template?.runtimeProfile?.engines ?? [MANAGED_ENGINE]

const managedEngineIn = (engines: Engines) => engines?.find(({ id }) => id === MANAGED_ENGINE)

export const hasDedicatedBrowser = (engines: Engines) =>
  Boolean(managedEngineIn(engines)?.browser || managedEngineIn(engines)?.desktop)

export function browserRequirement(imageVariant: string | undefined, runtime: RuntimeLocation, engines: Engines) {
  if (imageVariant !== 'browser' || hasDedicatedBrowser(engines)) return 'satisfied'
  return runtime === 'hosted_byoa' ? 'required_missing' : 'advisory_missing'
}

export const reportedPrograms = (engines: Engines) => managedEngineIn(engines)?.programs?.map(({ id }) => id)

/** `missing` holds their names. A customer can install what the system distributes, so that alone doesn't block. */
export function checkTemplatePrograms(
  programs: readonly TemplateProgram[] = [],
  runtime: RuntimeLocation,
  engines: Engines,
) {
  const reported = reportedPrograms(engines)
  const missing = programs.filter(({ id }) => !reported?.includes(id))
  const blocks = runtime === 'hosted_byoa' || missing.some(({ distribution }) => distribution !== 'system')
  return {
    verdict: missing.length === 0 ? 'satisfied' : blocks ? 'required_missing' : 'advisory_missing',
    missing: missing.map(({ id, name }) => name || id),
    unreported: !reported && programs.length > 0,
  } as const
}

export const parseIdList = (text: string | undefined) => [
  ...new Set(
    text
      ?.split(',')
      .map((id) => id.trim())
      .filter(Boolean),
  ),
]
