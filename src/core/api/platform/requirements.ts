// What companies delivered to the platform, and the roles that operators split it into.
import type { Iso, Named, Titled } from '../common'
import type { DeliveredContent, MaterialExtraction, MaterialStatus } from '../live/requirements'
import type { BlueprintStatus } from './templates'

export interface DeliveredRequirementSummary extends Titled {
  deliveredVersion: number
  deliveredAt: Iso
  counts?: { total: number; withheld: number }
}

export interface DecompositionStanding {
  status: 'draft' | 'final'
  finalVersion?: number
}

export interface DecompositionSummary extends Titled, DecompositionStanding {
  roles: number
  requirementIds: string[]
  updatedAt: Iso
  /** The requirements of its basis that have a newer delivered version. */
  stale: string[]
}

export interface CompanyRequirements extends Named {
  requirements: DeliveredRequirementSummary[]
  decompositions: DecompositionSummary[]
}

export interface RequirementsOverview {
  companies: CompanyRequirements[]
}

export interface PlatformMaterial extends Titled {
  status: MaterialStatus
  createdAt: Iso
  extraction: Pick<MaterialExtraction, 'added' | 'duplicates' | 'conflicts'>
  extractedVersion?: number | null
  error?: string | null
}

export type MaterialInput = { name: string } & ({ text: string } | { base64: string; mime: string })

export interface DeliveredRequirementDetail {
  requirement: DeliveredRequirementSummary
  content: DeliveredContent | null
  decompositions: { title: string; basisVersion: number }[]
  materials: PlatformMaterial[]
}

export interface ItemRef {
  requirementId: string
  itemId: string
}

export interface ItemLine {
  id: string
  line: string
}

export type Coverage = 'covered' | 'partial' | 'uncovered'

export interface ItemCoverage {
  value: Coverage
  /** The item's text has changed since it was marked. */
  state?: 'review'
  note?: string
  markedLine: string
}

export interface RoleItem extends ItemRef {
  changedSince: boolean
  coverage?: ItemCoverage
}

/** A mark whose item the basis no longer has. */
export interface GoneMark extends ItemRef {
  coverage: ItemCoverage
}

export interface RoleTemplateLink {
  id: string
  name?: string
  version: number
  status: BlueprintStatus
}

export interface RoleDraft {
  /** None until it is saved. */
  id?: string
  name: string
  duties: string
  rationale: string
  items: ItemRef[]
}

export interface DecompositionRole extends Required<RoleDraft> {
  origin?: 'model'
  items: RoleItem[]
  blueprint: RoleTemplateLink | null
  goneMarks: GoneMark[]
}

export interface BasisUpdate {
  summary: string
  changed: { before: ItemLine; after: ItemLine }[]
  added: ItemLine[]
  removed: ItemLine[]
}

export interface BasisRequirement extends Titled {
  basisVersion: number
  deliveredVersion: number
  archived: boolean
  content: Pick<DeliveredContent, 'blocks'>
  /** Only while a newer version has been delivered. */
  update?: BasisUpdate
}

export interface FinalVersionEntry {
  version: number
  createdAt: Iso
  note?: string
}

export interface DecompositionHeader extends Titled, DecompositionStanding {
  companyId: string
  /** Changes with every stored change. */
  revision: string
  updatedAt: Iso
  drafted?: { at: Iso; model: string; ms?: number; note?: string; droppedRefs: number }
}

export interface Decomposition {
  decomposition: DecompositionHeader
  roles: DecompositionRole[]
  requirements: BasisRequirement[]
  versions: FinalVersionEntry[]
}

export interface DecompositionVersion extends FinalVersionEntry {
  snapshot: {
    /** Without `items`, that version's text is no longer available. */
    basis: { requirementId: string; title: string; version: number; items?: ItemLine[] }[]
    roles: (Named & { duties: string; blueprintId?: string; blueprintVersion?: number; items: ItemRef[] })[]
  }
}
