import type { Open } from '../common'
import { get, path, post } from '../request'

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

export const groupAdmin = (id: string) => get<GroupAdminView>(path`/kovra/groups/${id}/admin`)
export const kickFromGroup = (id: string, participantId: string) =>
  post(path`/kovra/groups/${id}/kick`, { participantId })
export const transferGroup = (id: string, userId: string) => post(path`/kovra/groups/${id}/owner`, { userId })
export const archiveGroup = (id: string, archive: boolean) => post(path`/kovra/groups/${id}/archive`, { archive })
export const privateDmNotice = (id: string) => get<PrivateDmNotice>(path`/kovra/conversations/${id}/private-dm`)
