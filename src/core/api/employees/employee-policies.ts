// How digital employees reach the outside world: the network of their sandbox, and their e-mail address.
import { get, path, put } from '../request'

export type EgressMode = 'open_public' | 'kovra_only'

export interface EmployeeEgress {
  /** The employee's own setting, which can only be stricter than the company's. */
  employee?: EgressMode | null
  effective: EgressMode
  source: 'employee' | 'company' | 'default'
  refusal?: string
  platformModel: boolean
}

interface EgressDefault {
  enabled: boolean
  companyDefault?: EgressMode | null
}

export type AgentEgress = EgressDefault & EmployeeEgress

export interface CompanyEgress extends EgressDefault {
  employees: (EmployeeEgress & { agentId: string; name: string })[]
}

export interface EmailSettings {
  enabled: boolean
  domain?: string
  companyCode: string
}

export interface AgentEmail extends EmailSettings {
  email?: string
  prefix: string
}

export const sandboxEgress = () => get<CompanyEgress>('/kovra/sandbox-egress')
export const setSandboxEgress = (mode: EgressMode) => put('/kovra/sandbox-egress', { mode })
export const agentSandboxEgress = (agentId: string) => get<AgentEgress>(path`/kovra/agents/${agentId}/sandbox-egress`)
export const setAgentSandboxEgress = (agentId: string, mode: 'kovra_only' | null) =>
  put(path`/kovra/agents/${agentId}/sandbox-egress`, { mode })
export const emailSettings = () => get<EmailSettings>('/kovra/email-settings')
export const agentEmail = (agentId: string) => get<AgentEmail>(path`/kovra/agents/${agentId}/email`)
export const setAgentEmailPrefix = (agentId: string, prefix: string) =>
  put(path`/kovra/agents/${agentId}/email`, { prefix })
