import type { Iso, Open } from './common'

export interface GroupAdminView {
  ownerId: string | null
  canManage: boolean
  /** The group or its project is archived. */
  readOnly: boolean
  /** A participant id, or "system" when the last person left. */
  archivedBy: Open<'system'> | null
}

export interface PrivateDmNotice {
  show: boolean
  split: boolean
}

export interface AgentAccess {
  enforced: boolean
  usable: boolean
  canRequest: boolean
  canManage: boolean
  pending: { expiresAt: Iso } | null
  agent: { id: string; name?: string; department: { id: string; name: string } | null }
}
