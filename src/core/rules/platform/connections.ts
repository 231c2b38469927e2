// What console and server must judge alike about connections and their bindings.
import type {
  BindableEmployee,
  ConfigField,
  ConnectorDefinition,
  ConnectorTypeSpec,
} from '../../api/platform/connections'

interface Typed {
  type: string
  definition?: { id?: string; authScheme?: string }
}

export const BaseUrlField: ConfigField = { key: 'baseUrl', label: '地址', required: true, kind: 'url' }

export const definitionConnectorSpec = ({
  name,
  credentialKinds,
  tools,
  config,
}: ConnectorDefinition): ConnectorTypeSpec => ({
  type: 'http',
  label: name,
  available: true,
  binding: 'employee',
  credentialKinds,
  tools,
  config: [BaseUrlField, ...config.map((field) => ({ ...field, kind: 'text' as const }))],
})

export const connectionAddress = ({ config }: { config: Record<string, string> }) =>
  config.host ?? config.baseUrl ?? '—'

export const withoutTrailingSlash = (address: string) => address.replace(/(?<!\/)\/+$/, '')

export const isPerAgentConnection = ({ credentialMode }: { credentialMode: string }) => credentialMode === 'per_agent'

export const matchingSlots = ({ slots }: Pick<BindableEmployee, 'slots'>, { type, definition }: Typed) =>
  slots.filter((slot) => slot.types.includes(type) && (type !== 'http' || slot.definition?.id === definition?.id))

export const mayBindDirectly = (employee: BindableEmployee, { type }: Typed, directConnectorsOn: boolean) =>
  directConnectorsOn && employee.allowDirectConnections === true && type !== 'viridar'

/** Raw git access can't be held for approval, so a direct binding never has it. */
export const offeredTools = ({ tools }: ConnectorTypeSpec, direct: boolean) =>
  tools.filter(({ id }) => !direct || id !== 'git_http')
