// An admin asks a colleague to enter a connection's credential, so that it passes through nobody else's hands.
import type { Iso, Named, NameOnly } from '../common'
import { get, path, post } from '../request'
import type { Credential, CredentialKind } from './connections'

export type CredentialHandoffStatus = 'pending' | 'in_progress' | 'done' | 'failed' | 'expired' | 'withdrawn'

/** As its card in chat shows it. */
export interface CredentialHandoff {
  id: string
  status: CredentialHandoffStatus
  canFill: boolean
  canManage: boolean
  replaces?: boolean
  fill: { replaces: boolean; credentialKinds: CredentialKind[] } | null
  requestedBy: NameOnly
  assignee: Named
  agent: Named | null
  connectionName: string
  resultSummary: string | null
  expiresAt: Iso
}

/** An open one, as the list of connections shows it. */
export interface HandoffRequest {
  id: string
  connectionId: string
  agent: { id: string } | null
  status: 'pending' | 'in_progress'
  replaces: boolean
  assignee: Named
  resultSummary: string | null
}

const handoff = (id: string) => path`/kovra/handoff/${id}`

export const handoffRequests = () => get<{ requests: HandoffRequest[] }>('/kovra/handoff')
export const handoffAssignees = () => get<{ assignees: Named[] }>('/kovra/handoff/assignees')
export const createHandoff = (request: { connectionId: string; agentId: string | null; assigneeId: string }) =>
  post('/kovra/handoff', request)
export const withdrawHandoff = (id: string) => post(`${handoff(id)}/withdraw`, {})
export const reassignHandoff = (id: string, assigneeId: string) => post(`${handoff(id)}/reassign`, { assigneeId })
export const handoffCard = (id: string) => get<{ card: CredentialHandoff }>(handoff(id))
export const openHandoff = (id: string) => post<{ card: CredentialHandoff }>(`${handoff(id)}/open`, {})
export const submitHandoff = (id: string, credential: Credential, saveUnverified = false) =>
  post<{ card: CredentialHandoff }>(`${handoff(id)}/submit`, {
    credential,
    saveUnverified: saveUnverified || undefined,
  })
