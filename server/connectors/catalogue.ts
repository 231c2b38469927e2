// What a connection can be made from: a built-in type, or a published definition.
import type {
  ConfigField,
  ConnectorDefinition,
  ConnectorTool,
  ConnectorTypeSpec,
} from '@/core/api/platform/connections'
import { BaseUrlField, definitionConnectorSpec } from '@/core/rules/platform/connections'
import type { App } from '../app'
import type { ConnectionRecord } from '../connections/records'
import { pairId } from '../ids'
import type { DefinitionRecord } from './records'

const GIT_TOOLS: ConnectorTool[] = [
  { id: 'repo_read', label: '读取仓库', risk: 'read' },
  { id: 'code_search', label: '搜索代码', risk: 'read' },
  { id: 'issue_list', label: '查看工单', risk: 'read' },
  { id: 'issue_create', label: '新建工单', risk: 'write' },
  { id: 'pull_create', label: '发起合并请求', risk: 'write' },
  { id: 'git_http', label: '拉取与推送', risk: 'write' },
  { id: 'pull_merge', label: '合并', risk: 'write', approval: true },
  { id: 'branch_delete', label: '删除分支', risk: 'write', approval: true },
  { id: 'repo_settings', label: '修改仓库设置或成员', risk: 'permission', approval: true },
  { id: 'release_publish', label: '发版', risk: 'send', approval: true },
]

const GIT_CONFIG: ConfigField[] = [
  { key: 'host', label: '地址', required: true, kind: 'url' },
  { key: 'org', label: '组织', required: false, kind: 'text' },
]

const REST_TOOLS: ConnectorTool[] = [
  { id: 'http_get', label: '查询', risk: 'read' },
  { id: 'http_post', label: '提交', risk: 'write' },
]

const type = (own: Pick<ConnectorTypeSpec, 'type' | 'label'> & Partial<ConnectorTypeSpec>): ConnectorTypeSpec => ({
  available: true,
  binding: 'employee',
  credentialKinds: ['api_key'],
  tools: [],
  config: [BaseUrlField],
  ...own,
})

export const CONNECTOR_TYPES = [
  type({ type: 'http', label: '企业系统（连接器定义）' }),
  type({ type: 'gitea', label: 'Gitea', tools: GIT_TOOLS, config: GIT_CONFIG }),
  type({ type: 'github', label: 'GitHub', tools: GIT_TOOLS, config: GIT_CONFIG }),
  type({ type: 'rest', label: '企业系统', tools: REST_TOOLS, available: false }),
  type({ type: 'viridar', label: '平台知识库', binding: 'company', available: false }),
]

export const isOffered = ({ remote }: DefinitionRecord) => remote?.status !== 'deprecated'

export const toDefinition = ({ definitionId, remote, ...rest }: DefinitionRecord): ConnectorDefinition => ({
  ...rest,
  id: definitionId,
})

export const definitionOf = ({ db }: App, { id, version }: { id: string; version: string }) =>
  db.connectorDefinitions.get(pairId(id, version))

/** The versions that can be chosen, oldest first. */
export const versionsOf = ({ db }: App, id: string) =>
  db.connectorDefinitions
    .by('definition', id)
    .filter(isOffered)
    .sort((a, b) => a.version.localeCompare(b.version, 'en', { numeric: true }))

export const addDefinition = ({ db }: App, definition: Omit<DefinitionRecord, 'definitionId'>) =>
  db.connectorDefinitions.put({
    ...definition,
    id: pairId(definition.id, definition.version),
    definitionId: definition.id,
  })

export function specOf(app: App, connection: Pick<ConnectionRecord, 'type' | 'definition'>) {
  if (connection.type !== 'http') return CONNECTOR_TYPES.find((each) => each.type === connection.type)
  const definition = connection.definition && definitionOf(app, connection.definition)
  return definition && isOffered(definition) ? definitionConnectorSpec(definition) : undefined
}
