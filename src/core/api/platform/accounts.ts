import type { Iso, Named } from '../common'

export type Tier = 'free' | 'pro' | 'max'
export type AccountScope = 'active' | 'suspended' | 'deleted'

export interface Operator {
  id: string
  email: string
  platformProvisioning: boolean
}

export interface PlatformStats {
  users: Record<AccountScope | 'total' | 'admins', number> & { tiers: Record<Tier, number> }
}

export interface PlatformUserAccount extends Named {
  email: string
  avatarUrl: string | null
  tier: Tier
  isAdmin: boolean
  suspended: boolean
  companyCount: number
  createdAt: Iso
  lastLoginAt?: Iso
  deletedAt: Iso | null
}

export interface PlatformUserDetail extends PlatformUserAccount {
  sub2apiUserId?: string
  suspendedAt?: Iso
  suspendedBy?: string
  suspensionReason?: string | null
  companies: (Named & { slug: string; role: string; agentCount: number })[]
}

export interface PlatformUserList {
  scope: AccountScope
  items: PlatformUserAccount[]
  total: number
}

export interface AccountDeletionRequest extends Named {
  email: string
  requestedAt: Iso
  ownedCompanies: (Named & { successors: Named[] })[]
}

export interface DeletionQueue {
  total: number
  /** Absent in the summary. */
  requests?: AccountDeletionRequest[]
}
