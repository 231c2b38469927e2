import type { Iso } from '@/core/api/common'
import type { BlueprintVersion, SkillPack } from '@/core/api/platform/templates'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

/** One row a version; `id` is `blueprintId` paired with `version`. */
export type BlueprintRecord = BlueprintVersion & { blueprintId: string }

/** One row a version; `id` is `packId` paired with `version`. */
type SkillPackRecord = SkillPack & { packId: string }

/** `id` is the company's id paired with `blueprintId`. */
interface BlueprintGrantRecord extends OfCompany {
  blueprintId: string
  grantedAt: Iso
  revokedAt: Iso | null
  /** Without one, the company follows the newest active version. */
  pin: { version: number; at: Iso } | null
}

export const tables = () => ({
  blueprints: new Table<BlueprintRecord, 'blueprint'>({ blueprint: (version) => version.blueprintId }),
  skillPacks: new Table<SkillPackRecord>(),
  blueprintGrants: ofCompany<BlueprintGrantRecord>(),
})
