import type { Iso, Named, NameOnly } from '../common'
import type { UsableAgents } from '../company/participants'
import { del, get, path, post } from '../request'

export interface AgentAccessView {
  enforced: boolean
  usable: boolean
  canRequest: boolean
  canManage: boolean
  pending: { expiresAt: Iso } | null
  agent: { id: string; name?: string; department: Named | null }
}

export type GranteeType = 'company' | 'department' | 'user'

export interface AgentGrant {
  id: string
  grantee: { type: GranteeType; id: string; name?: string }
  viaApproval: boolean
  grantedBy?: NameOnly
}

export interface AgentGrants {
  grants: AgentGrant[]
  candidates?: { people: Named[]; departments: Named[] }
}

const accessTo = (agentId: string) => path`/kovra/agent-access/${agentId}`

export const usableAgents = () => get<UsableAgents>('/kovra/usable-agents')
export const agentAccess = (agentId: string) => get<AgentAccessView>(accessTo(agentId))
export const requestAgentUse = (agentId: string, reason?: string) =>
  post(`${accessTo(agentId)}/requests`, { reason: reason || undefined })
export const agentGrants = (agentId: string) => get<AgentGrants>(`${accessTo(agentId)}/grants`)
/** The whole company has the empty id. */
export const addAgentGrant = (agentId: string, granteeType: GranteeType, granteeId: string) =>
  post(`${accessTo(agentId)}/grants`, { granteeType, granteeId })
export const removeAgentGrant = (agentId: string, grantId: string) => del(accessTo(agentId) + path`/grants/${grantId}`)
