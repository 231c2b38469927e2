import type { Iso } from '@/core/api/common'
import type { CompanyConnection, CredentialKind } from '@/core/api/inbox/connections'
import type { CredentialHandoffStatus } from '@/core/api/inbox/credential-handoffs'
import type { ConnectorDefinitionRef } from '@/core/api/platform/connections'
import { type OfCompany, ofCompany } from '../store/tables'

/** The shared account on a system, or one employee's own. */
export interface Account {
  /** All that is kept of a credential. `accepted` is what a test of it finds. */
  credential: { kind: CredentialKind; setAt: Iso; accepted: boolean } | null
  lastProbeAt: Iso | null
  lastProbeResult: CompanyConnection['lastProbeResult']
}

/** Lets an employee use some of a connection's tools; without `agentId`, the whole company. */
export interface Binding {
  id: string
  agentId: string | null
  slot?: string
  tools: string[]
  scope: { kbIds?: string[]; repos?: string[]; mode?: 'direct'; alias?: string }
}

/** A business system that employees work in. Its status follows from `disabled` and its accounts: see `statusOf`. */
export interface ConnectionRecord
  extends OfCompany,
    Pick<CompanyConnection, 'name' | 'managed' | 'credentialMode' | 'execution' | 'credentialKinds'> {
  type: 'http' | 'gitea' | 'github' | 'rest' | 'viridar'
  definition?: ConnectorDefinitionRef
  /** "host" or "baseUrl", without a slash at its end, and whatever else its type asks for. */
  config: Record<string, string>
  disabled: boolean
  shared: Account
  /** By employee. */
  accounts: Record<string, Account>
  bindings: Binding[]
  createdAt: Iso
}

/** An owner or admin asks a member to enter a credential. */
export interface CredentialRequestRecord extends OfCompany {
  connectionId: string
  /** None for the shared account. */
  agentId: string | null
  assigneeId: string
  requestedBy: string
  status: CredentialHandoffStatus
  replaces: boolean
  /** How many credentials have failed their test. */
  rejections: number
  /** How the last test went. */
  result?: 'passed' | 'savedUnverified' | 'rejected' | 'tooManyAttempts'
  createdAt: Iso
  expiresAt: Iso
}

export const tables = () => ({
  connections: ofCompany<ConnectionRecord>(),
  credentialRequests: ofCompany<CredentialRequestRecord>(),
})
