import type { Open } from '../common'
import { get, path, post } from '../request'

export interface VmAdminCredential {
  username: string
  state: Open<'pending' | 'error' | 'ready' | 'superseded' | 'revoked'>
  /** The setting that the state belongs to. */
  operationId: string
  errorCode?: 'account_conflict' | 'apply_failed' | 'verify_failed'
}

export interface VmAdminEntry {
  vmId: string
  name: string
  /** The host's runtime can set administrators. */
  supported: boolean
  hostReachable: boolean
  desiredState: Open<'running' | 'stopped'>
  canReplaceConflict: boolean
  credential?: VmAdminCredential
}

export interface VmAdminList {
  enabled: boolean
  vms: VmAdminEntry[]
}

export interface VmAdminSettings {
  username: string
  /** Without one, the server makes one. */
  password?: string
}

export type VmAdminSecret = Required<VmAdminSettings> & Pick<VmAdminCredential, 'operationId'>

/** An operator names the company; for anyone else it is the active one. */
export function vmAdminApi(platformCompanyId?: string) {
  const base = platformCompanyId ? path`/admin/kovra/companies/${platformCompanyId}` : '/kovra'
  const credentials = (vmId: string) => base + path`/vms/${vmId}/admin-credentials`
  return {
    base,
    list: () => get<VmAdminList>(`${base}/vm-admin-credentials`),
    set: (vmId: string, requestId: string, settings: VmAdminSettings) =>
      post(credentials(vmId), { requestId, settings }),
    reveal: (vmId: string) => post<VmAdminSecret>(`${credentials(vmId)}/reveal`, {}),
  }
}
