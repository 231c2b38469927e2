import type { Preferences } from '@/core/api/account/me'
import type { Iso } from '@/core/api/common'
import type { GrantableRole } from '@/core/api/company/companies'
import { Table } from '../store/table'

export type Language = 'zh-CN' | 'en'

export interface Face {
  name: string
  avatarBg: string
  /** The path of a library picture, or the key of a stored file. */
  avatar: string | null
}

export interface UserRecord extends Face {
  id: string
  email: string
  standing: 'active' | 'suspended' | 'waitlisted' | 'deleted'
  preferences: Preferences
  /** A company has its owner's. */
  tier: 'free' | 'pro' | 'max'
  createdAt: Iso
  lastLoginAt?: Iso
  deletedAt?: Iso
  suspension?: { at: Iso; by: string; reason: string | null }
  operator?: boolean
  deletionRequestId?: string
}

/** `id` is the hash of the token. */
export interface SessionRecord {
  id: string
  userId: string
  expiresAt: Iso
}

/** A mailed code or link. There is one for each purpose and address, so a newer one ends the older. */
export interface ChallengeRecord {
  id: string
  hash: string
  /** An operator's link also leads into a company. */
  joins?: { companyId: string; role: GrantableRole }
  expiresAt: Iso
  /** The `requestId` of the sign-in that has used it up. */
  redeemedBy?: string
}

export const tables = () => ({
  users: new Table<UserRecord>(),
  sessions: new Table<SessionRecord, 'user'>({ user: (session) => session.userId }),
  challenges: new Table<ChallengeRecord>(),
})
