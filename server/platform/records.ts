import type { Iso } from '@/core/api/common'
import type { ProvisionReceipt } from '@/core/api/platform/companies'
import type { TestCleanupPreviewResult, TestCleanupSelection } from '@/core/api/platform/test-cleanup'
import { type OfCompany, ofCompany } from '../store/tables'

/** `id` is the request's. */
export type ProvisionRecord = OfCompany & Omit<ProvisionReceipt, 'requestId'>

/** `id` is the project's. */
export type TestScopeRecord = OfCompany & { agentIds: string[] }

interface CleanupPreviewRecord extends OfCompany, Omit<TestCleanupPreviewResult, 'token'> {
  projectId: string
  selection: TestCleanupSelection
  /** The rows as they were, by table. */
  backup: object
  appliedAt: Iso | null
}

export const tables = () => ({
  provisions: ofCompany<ProvisionRecord>(),
  testScopes: ofCompany<TestScopeRecord>(),
  cleanupPreviews: ofCompany<CleanupPreviewRecord>(),
})
