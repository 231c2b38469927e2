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

export const employeePoliciesApi = {
  sandboxEgress: () => get<CompanyEgress>('/kovra/sandbox-egress'),
  setSandboxEgress: (mode: EgressMode) => put('/kovra/sandbox-egress', { mode }),
  agentSandboxEgress: (agentId: string) => get<AgentEgress>(path`/kovra/agents/${agentId}/sandbox-egress`),
  setAgentSandboxEgress: (agentId: string, mode: 'kovra_only' | null) =>
    put(path`/kovra/agents/${agentId}/sandbox-egress`, { mode }),

  emailSettings: () => get<EmailSettings>('/kovra/email-settings'),
  agentEmail: (agentId: string) => get<AgentEmail>(path`/kovra/agents/${agentId}/email`),
  setAgentEmailPrefix: (agentId: string, prefix: string) => put(path`/kovra/agents/${agentId}/email`, { prefix }),
}
