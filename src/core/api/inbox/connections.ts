import type { Iso, Named, Open } from '../common'
import { del, get, path, post, put } from '../request'

export type Credential =
  | { kind: 'password'; username: string; password: string }
  | { kind: 'api_key' | 'private_key' | 'refresh_token'; value: string }

export type CredentialKind = Credential['kind']
export type ConnectionStatus = 'pending_auth' | 'ready' | 'error' | 'disabled'

interface SignedIn {
  status: ConnectionStatus
  /** The value itself never comes back. */
  credential: { kind: CredentialKind; setAt: Iso } | null
  lastProbeAt: Iso | null
  lastProbeResult: { ok: boolean; login?: string; code?: string } | null
}

export interface ConnectionAccount extends SignedIn {
  agentId: string
}

export interface CompanyConnection extends Named, SignedIn {
  type: Open<'gitea' | 'github' | 'viridar'>
  definition?: { name: string; authScheme?: Open<'json_login'> }
  managed?: 'platform'
  credentialMode: 'shared' | 'per_agent'
  execution: 'server' | 'computer'
  config: { host?: string; baseUrl?: string }
  credentialKinds: CredentialKind[]
  bindings: { agentId: string | null; agentName: string | null }[]
  accounts: ConnectionAccount[]
}

const connection = (id: string) => path`/kovra/connections/${id}`
const account = (id: string, accountId: string) => connection(id) + path`/accounts/${accountId}`

export const connections = () => get<{ connections: CompanyConnection[] }>('/kovra/connections')
export const setConnectionCredential = (id: string, credential: Credential) =>
  put(`${connection(id)}/credential`, credential)
export const revokeConnectionCredential = (id: string) => del(`${connection(id)}/credential`)
export const probeConnection = (id: string) => post<{ connection: CompanyConnection }>(`${connection(id)}/probe`)
export const handOverSharedCredential = (id: string, agentId: string) =>
  post(`${connection(id)}/credential/hand-over`, { agentId })
export const setAccountCredential = (id: string, accountId: string, credential: Credential) =>
  put(`${account(id, accountId)}/credential`, credential)
export const revokeAccountCredential = (id: string, accountId: string) => del(`${account(id, accountId)}/credential`)
export const probeAccount = (id: string, accountId: string) =>
  post<{ connection: CompanyConnection }>(`${account(id, accountId)}/probe`)
