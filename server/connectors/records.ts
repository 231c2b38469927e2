import type { Iso } from '@/core/api/common'
import type { ConnectorDefinition, RemoteMcpSnapshot } from '@/core/api/platform/connections'
import { Table } from '../store/table'

/** What is known of a remote MCP app besides its tools. */
export interface RemoteApp extends Pick<RemoteMcpSnapshot, 'endpointUrl' | 'status'> {
  /** The hash of each tool's parameters, by tool. */
  schemas: Record<string, string>
  createdAt: Iso
}

/** One row a version; `id` is `definitionId` paired with `version`. */
export interface DefinitionRecord extends ConnectorDefinition {
  definitionId: string
  remote?: RemoteApp
}

export const tables = () => ({
  connectorDefinitions: new Table<DefinitionRecord, 'definition'>({ definition: ({ definitionId }) => definitionId }),
})
