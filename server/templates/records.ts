import type { Iso } from '@/core/api/common'
import type { SessionPolicy } from '@/core/api/employees/employees'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

/** One row a version; `id` is `blueprintId` paired with `version`. */
export type BlueprintRecord = BlueprintVersion & { blueprintId: string; sessionPolicy?: Partial<SessionPolicy> }

/** `id` is the company's id paired with `blueprintId`. */
export interface BlueprintGrantRecord extends OfCompany {
  blueprintId: string
  grantedAt: Iso
  revokedAt: Iso | null
  /** Without one, the company follows the newest active version. */
  pin: { version: number; at: Iso } | null
}

export const tables = () => ({
  blueprints: new Table<BlueprintRecord, 'blueprint'>({ blueprint: (version) => version.blueprintId }),
  blueprintGrants: ofCompany<BlueprintGrantRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
