// A company's business systems as operators see them. No answer holds a secret.
import type { Iso, Named } from '../common'
import type { CompanyConnection, CredentialKind } from '../inbox/connections'

export const TOOL_RISKS = ['read', 'write', 'send', 'money', 'permission'] as const
export type ToolRisk = (typeof TOOL_RISKS)[number]

export interface ConnectorTool {
  id: string
  label: string
  description?: string
  risk: ToolRisk
  /** Every call waits for an approval. */
  approval?: boolean
}

export interface ConfigField {
  key: string
  label: string
  required: boolean
  kind: 'url' | 'text'
}

export interface ConnectorTypeSpec {
  type: string
  label: string
  available: boolean
  binding: 'company' | 'employee'
  credentialKinds: CredentialKind[]
  tools: ConnectorTool[]
  config: ConfigField[]
}

export interface ConnectorDefinitionRef extends Named {
  version: string
  authScheme?: string
}

export interface ConnectorDefinition
  extends ConnectorDefinitionRef,
    Pick<ConnectorTypeSpec, 'tools' | 'credentialKinds'> {
  config: Omit<ConfigField, 'kind'>[]
}

export interface BindingScope {
  kbIds?: string[]
  repos?: string[]
  mode?: 'direct'
  alias?: string
}

export interface ConnectionBinding {
  id: string
  /** None for the whole company. */
  agentId: string | null
  agentName: string | null
  tools: string[]
  scope: BindingScope
}

export interface BindingRequest {
  agentId: string | null
  slot?: string
  tools?: string[]
  scope: BindingScope
}

export interface EnterpriseConnection extends Omit<CompanyConnection, 'definition' | 'config' | 'bindings'> {
  companyId: string
  definition?: ConnectorDefinitionRef
  config: Record<string, string>
  bindings: ConnectionBinding[]
  defaultAlias?: string
}

export interface TemplateConnectionSlot {
  alias: string
  types: string[]
  definition?: { id: string }
  /** Those that need no approval unless they ask for it themselves. */
  tools: string[]
}

export interface BindableEmployee extends Named {
  blueprintId: string
  blueprintVersion: number
  slots: TemplateConnectionSlot[]
  allowDirectConnections: boolean
}

export interface CompanyConnections {
  connections: EnterpriseConnection[]
  employees: BindableEmployee[]
}

export interface AccountTests {
  passed: number
  failed: number
  pending: number
  missing?: number
  untested?: number
}

export interface ConnectionDirectoryRow
  extends Pick<EnterpriseConnection, 'id' | 'name' | 'type' | 'execution' | 'companyId' | 'status' | 'lastProbeAt'> {
  companyName: string
  accountTests?: AccountTests
  lastProbeOk?: boolean
  bindings: number
}

export interface PlatformKnowledgeState {
  configured: boolean
  state: 'none' | 'incomplete' | 'active' | 'disabled'
  lastResult?: { ok: boolean; step?: string; code?: string }
  tenantId?: string
  kbId?: string
  keySetAt?: Iso
  modelsMetered: boolean
  lastCheckedAt?: Iso
  envFallback: boolean
  /** A knowledge base that was bound by hand stands in the way. */
  otherBinding: boolean
}

export interface RemoteMcpSnapshot extends Named {
  version: number
  status: 'active' | 'deprecated'
  endpointUrl: string
  toolsSnapshot: ConnectorTool[]
  createdAt: Iso
}

export interface ToolDrift {
  drifted: boolean
  previousVersion: number
  added: string[]
  removed: string[]
  schemaChanged: string[]
}

export interface RemoteMcpInspection {
  endpointUrl: string
  /** As the app listed them, to be handed back unchanged. */
  rawTools: unknown[]
  compiled: { tools: ConnectorTool[] }
  drift?: ToolDrift
}
