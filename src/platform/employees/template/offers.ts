// Which template versions a company's employees can be given.
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import type { BlueprintVersion, CompanyBlueprintAccess } from '@/core/api/platform/templates'
import { targetBlueprintVersion, versionChoices } from '@/core/rules/platform/blueprint-versions'

export const versionKey = ({ id, version }: BlueprintVersion) => `${id}:${version}`

const versionOf = (access: CompanyBlueprintAccess | null, id?: string, version?: number) =>
  access?.blueprints.find((each) => each.id === id && each.version === version)

export const templateOf = (access: CompanyBlueprintAccess | null, employee: PlatformEmployee) =>
  versionOf(access, employee.blueprintId, employee.blueprintVersion)

/** One version of each granted template. */
export const deliverableTemplates = ({ blueprints, granted, pins }: CompanyBlueprintAccess) =>
  granted.flatMap((id) => targetBlueprintVersion(blueprints, id, pins?.[id]) ?? [])

export const otherVersions = (
  access: CompanyBlueprintAccess,
  { blueprintId = '', blueprintVersion = 0 }: PlatformEmployee,
) =>
  versionChoices(access.blueprints, blueprintId, blueprintVersion, access.pins?.[blueprintId]).flatMap(
    ({ version }) => versionOf(access, blueprintId, version) ?? [],
  )
