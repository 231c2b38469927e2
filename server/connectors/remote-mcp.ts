// A remote MCP app is asked for its tools, and the reviewed list becomes a version of a connector definition.
import {
  type ConnectorTool,
  type RemoteMcpInspection,
  type RemoteMcpSnapshot,
  TOOL_RISKS,
  type ToolDrift,
  type ToolRisk,
} from '@/core/api/platform/connections'
import { fieldsOf } from '@/core/rules/values'
import type { App } from '../app'
import { audit } from '../company/audit'
import { isInternal } from '../connections/addresses'
import { Body } from '../http/body'
import { createOnce } from '../http/once'
import { conflict, found, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { hashOf } from '../ids'
import { now, SECOND } from '../time'
import { addDefinition, definitionOf } from './catalogue'
import { EXAMPLE_APP_PATH } from './example-app'
import { fetchOutside } from './fetch-outside'
import type { DefinitionRecord, RemoteApp } from './records'

const DEADLINE_MS = 15 * SECOND
const MAX_TOOLS = 500

const RISKY_WORDS: [ToolRisk, RegExp][] = [
  ['money', /pay|refund|invoice|charge/i],
  ['permission', /permission|grant|role|collaborator/i],
  ['send', /send|mail|publish|reply/i],
]

function endpointIn({ body, origin, url: ownOrigin }: PersonCall): URL {
  const url = URL.parse(body.text('endpointUrl'))
  const isExample = [origin, ownOrigin].some((each) => url?.href === each + EXAMPLE_APP_PATH)
  if (!url || url.username || url.password || !(isExample || url.protocol === 'https:'))
    throw invalid('远程 MCP 地址必须是 https，不能带账号密码。', 'invalid_endpoint_url')
  // A connection may take this address unchecked, so the rule for the server's calls holds here.
  if (!isExample && isInternal(url)) throw invalid('服务端访问不到内网或本机地址。', 'invalid_endpoint_url')
  return url
}

/** The token goes to that address alone, and into no message. */
async function listTools(url: URL, token: string | null): Promise<unknown[]> {
  // The SDK is large and seldom needed, so no start waits for it.
  const [{ Client }, { StreamableHTTPClientTransport }] = await Promise.all([
    import('@modelcontextprotocol/sdk/client/index.js'),
    import('@modelcontextprotocol/sdk/client/streamableHttp.js'),
  ])
  const client = new Client({ name: 'kovra', version: '1.0.0' })
  const deadline = setTimeout(() => void client.close(), DEADLINE_MS)
  const requestInit: RequestInit = { redirect: 'error', headers: token ? { authorization: `Bearer ${token}` } : {} }
  try {
    // Only the example app may be inside.
    const fetch = isInternal(url) ? undefined : fetchOutside
    await client.connect(new StreamableHTTPClientTransport(url, { requestInit, fetch }))
    const tools = []
    let cursor: string | undefined
    do {
      const page = await client.listTools({ cursor })
      tools.push(...page.tools)
      cursor = page.nextCursor
    } while (cursor && tools.length <= MAX_TOOLS)
    return tools
  } catch (failure) {
    const { code } = fieldsOf(failure)
    throw code === 401 || code === 403
      ? conflict('远程 MCP 服务没有接受这个访问令牌。', 'mcp_unauthorized')
      : conflict('连不上这个远程 MCP 服务，或它没有按协议应答。', 'mcp_unreachable')
  } finally {
    clearTimeout(deadline)
    await client.close()
  }
}

/** A tool counts as writing unless it says that it only reads. */
export function compileTools(rawTools: unknown[]): Pick<RemoteApp, 'schemas'> & { tools: ConnectorTool[] } {
  const listed = rawTools.map((raw) => new Body(raw))
  const tools = listed.map((raw): ConnectorTool => {
    const id = raw.text('name', 200)
    const reads = raw.object('annotations')?.fields.readOnlyHint === true
    return {
      id,
      label: raw.optionalText('title') ?? id,
      description: raw.optionalText('description', 50_000) ?? undefined,
      risk: reads ? 'read' : (RISKY_WORDS.find(([, words]) => words.test(id))?.[0] ?? 'write'),
    }
  })
  const schemas = Object.fromEntries(
    listed.map((raw) => [raw.text('name'), hashOf(JSON.stringify(raw.fields.inputSchema ?? {}))]),
  )
  if (tools.length === 0 || tools.length > MAX_TOOLS || Object.keys(schemas).length < tools.length)
    throw conflict(`工具清单须有 1 到 ${MAX_TOOLS} 个不重名的工具。`, 'mcp_invalid_tools')
  return { tools, schemas }
}

function driftOf({ db }: App, id: string, schemas: RemoteApp['schemas']): ToolDrift | undefined {
  const [previous] = db.connectorDefinitions.by('definition', id).toSorted((a, b) => +b.version - +a.version)
  if (!previous?.remote) return undefined
  const [before, after] = [new Map(Object.entries(previous.remote.schemas)), new Map(Object.entries(schemas))]
  const added = [...after.keys()].filter((tool) => !before.has(tool))
  const removed = [...before.keys()].filter((tool) => !after.has(tool))
  const schemaChanged = [...after.keys()].filter((tool) => before.has(tool) && before.get(tool) !== after.get(tool))
  const drifted = added.length + removed.length + schemaChanged.length > 0
  return { drifted, previousVersion: Number(previous.version), added, removed, schemaChanged }
}

function toSnapshot({ definitionId: id, version, name, tools, remote }: DefinitionRecord): RemoteMcpSnapshot | [] {
  if (!remote) return []
  const { status, endpointUrl, createdAt } = remote
  return { id, version: Number(version), name, status, endpointUrl, toolsSnapshot: tools, createdAt }
}

function publish(call: PersonCall): DefinitionRecord {
  const { body, db } = call
  const [id, version] = [body.text('id', 100), String(body.number('version', 1, 1e6))]
  if (!/^\w[\w-]*$/.test(id) || !/^\d+$/.test(version))
    throw invalid('内部标识只能用字母、数字、“_”和“-”，版本号须是整数。', 'invalid_identity')
  const namesakes = db.connectorDefinitions.by('definition', id)
  if (namesakes.some(({ remote }) => !remote))
    throw conflict(`内部标识「${id}」已被别的连接器定义使用，请在高级配置里换一个。`, 'snapshot_exists')
  if (namesakes.some((each) => each.version === version))
    throw conflict('这个标识的这个版本已经有了，请换一个版本号或标识。', 'snapshot_exists')
  const { tools, schemas } = compileTools(body.list('tools'))
  const chosen = body.object('riskOverrides') ?? new Body({})
  const authScheme = body.oneOf('authScheme', ['bearer', 'none'])
  const definition = addDefinition(call, {
    id,
    version,
    authScheme,
    name: body.text('name', 100),
    tools: tools.map((tool) =>
      Object.hasOwn(chosen.fields, tool.id) ? { ...tool, risk: chosen.oneOf(tool.id, TOOL_RISKS) } : tool,
    ),
    credentialKinds: authScheme === 'bearer' ? ['api_key'] : [],
    config: [],
    remote: { endpointUrl: endpointIn(call).href, status: 'active', schemas, createdAt: now() },
  })
  audit(call, { kind: 'connector_definition_published', companyId: null, objectId: id, detail: { id, version } })
  return definition
}

const PLACE = '/admin/kovra/remote-mcp/snapshots'

export const remoteMcpRoutes = [
  asOperator(`GET ${PLACE}`, ({ db }) => ({ snapshots: db.connectorDefinitions.all().flatMap(toSnapshot) })),
  asOperator(`POST ${PLACE}`, (call) => ({
    snapshot: toSnapshot(createOnce(call, 'App', call.db.connectorDefinitions, () => publish(call))),
  })),
  asOperator.waiting(`POST ${PLACE}/inspect`, async (call): Promise<RemoteMcpInspection> => {
    const url = endpointIn(call)
    const rawTools = await listTools(url, call.body.optionalText('bearerToken', 20_000))
    const { tools, schemas } = compileTools(rawTools)
    const drift = driftOf(call, call.body.rawText('id'), schemas)
    return { endpointUrl: url.href, rawTools, compiled: { tools }, drift }
  }),
  asOperator(`POST ${PLACE}/:id/versions/:version/status`, (call) => {
    const [id, version] = [call.param('id'), call.param('version')]
    const definition = found(definitionOf(call, { id, version }), 'App')
    const status = call.body.oneOf('status', ['active', 'deprecated'])
    call.db.connectorDefinitions.update(definition, { remote: { ...found(definition.remote, 'App'), status } })
    audit(call, { kind: 'remote_mcp_status_changed', companyId: null, objectId: id, detail: { id, version, status } })
  }),
]
