import type { Iso } from '@/core/api/common'
import type { DecompositionHeader, DecompositionVersion, GoneMark, RoleDraft } from '@/core/api/platform/requirements'
import type { EvaluationRecord, UpgradeBatchHeader, UpgradeBatchItem } from '@/core/api/platform/rollout'
import { Table } from '../store/table'
import { type OfCompany, ofCompany } from '../store/tables'

/** `id` is `blueprintId` paired with `requestId`. */
export interface UpgradeBatchRecord extends UpgradeBatchHeader {
  id: string
  blueprintId: string
}

/** `id` is `batchId` paired with `agentId`. */
interface UpgradeItemRecord extends OfCompany, UpgradeBatchItem {
  batchId: string
}

export interface RoleRecord extends Required<RoleDraft> {
  origin?: 'model'
  blueprint: { id: string; version: number } | null
  /** They outlive their items, so that an operator sees what a newer version took away. */
  marks: GoneMark[]
}

export interface DecompositionRecord extends OfCompany, Omit<DecompositionHeader, 'finalVersion'> {
  basis: { requirementId: string; version: number }[]
  roles: RoleRecord[]
  /** Oldest first. */
  versions: DecompositionVersion[]
  updatedAt: Iso
}

export const tables = () => ({
  /** `versionId` is that of the template's version. */
  evaluations: new Table<EvaluationRecord & { id: string; versionId: string }, 'version'>({
    version: (record) => record.versionId,
  }),
  upgradeBatches: new Table<UpgradeBatchRecord, 'blueprint'>({ blueprint: (batch) => batch.blueprintId }),
  upgradeItems: new Table<UpgradeItemRecord, 'batch'>({ batch: (item) => item.batchId }),
  decompositions: ofCompany<DecompositionRecord>(),
})
