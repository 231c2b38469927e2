import type { BlueprintStatus, BlueprintVersion } from '@/core/api/platform/templates'
import { groupBy, matchesSearch, sumOf } from '@/core/rules/lists'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { statusLabel } from '../shared/labels'

export interface BlueprintGroup {
  id: string
  /** The version that stands for the template. */
  current: BlueprintVersion
  retired: boolean
  /** Newest first, like the drafts. */
  others: BlueprintVersion[]
  pendingDrafts: BlueprintVersion[]
  employees: number
  employeesOnOtherVersions: number
}

const newestFirst = <Version extends { version: number }>(versions: Version[]) =>
  versions.toSorted((a, b) => b.version - a.version)
const employeesOn = (versions: BlueprintVersion[]) => sumOf(versions, (each) => each.activeEmployees)

export const versionsByBlueprint = <Version extends { id: string; version: number }>(versions: Version[]) =>
  new Map([...groupBy(versions, ({ id }) => id)].map(([id, own]) => [id, newestFirst(own)]))

export const groupBlueprintVersions = (all: BlueprintVersion[]): BlueprintGroup[] =>
  [...versionsByBlueprint(all)].flatMap(([id, versions]) => {
    const living = versions.filter(({ status }) => status !== 'retired')
    const current = living.find(({ status }) => status === 'active') ?? living[0] ?? versions[0]
    if (!current) return []
    const others = versions.filter((each) => each !== current)
    return {
      id,
      current,
      retired: living.length === 0,
      others,
      pendingDrafts: others.filter(({ status, version }) => status === 'draft' && version > current.version),
      employees: employeesOn(versions),
      employeesOnOtherVersions: employeesOn(others),
    }
  })

export const versionsOf = ({ current, others }: BlueprintGroup) => newestFirst([current, ...others])

export const pickBlueprintVersion = (group: BlueprintGroup, version = group.current.version) =>
  versionsOf(group).find((each) => each.version === version)

export const blueprintMatches = ({ id, current }: BlueprintGroup, text: string) =>
  matchesSearch(text, current.name, current.roleTemplate, id)

const STATUS_TONES: Record<string, Tone> = { active: 'green', draft: 'purple', deprecated: 'amber' }
export const blueprintStatusTone = (status: BlueprintStatus) => lookUp(STATUS_TONES, status) ?? 'gray'

export const versionLabel = ({ version, status }: BlueprintVersion) => `v${version}（${statusLabel(status)}）`
