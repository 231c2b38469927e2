import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import type {
  CompanyConnections,
  ConnectorDefinition,
  PlatformKnowledgeState,
  RemoteMcpInspection,
} from '@/core/api/platform/connections'
import { flagsOf } from '../company/flags'
import { JOURNAL } from '../store/data-folder'
import { companies, connections, employees, type SignedIn } from '../testing'
import { test } from '../testing/fixture'
import { testRefusals } from '../testing/refusals'
import { EXAMPLE_APP_PATH } from './example-app'
import { fetchOutside } from './fetch-outside'

const KOVRA = '/admin/kovra'
const LIST = `${KOVRA}/companies/${companies.songjian}/connections`
const APPS = `${KOVRA}/remote-mcp/snapshots`
const agentId = employees.bookkeeper.id

const erp = (baseUrl = 'https://erp.example', more = {}) => ({
  ...{ type: 'http', name: 'ERP', config: { baseUrl }, definition: { id: 'erp', version: '1.0.0' } },
  ...more,
})
const newest = async (operator: SignedIn) => (await operator.get<CompanyConnections>(LIST)).connections.at(-1)

async function signedInErp(operator: SignedIn, owner: SignedIn, tools = ['order_list']) {
  await operator.post(LIST, erp())
  const { id = '' } = (await newest(operator)) ?? {}
  await operator.post(`${KOVRA}/connections/${id}/bindings`, { agentId, tools, scope: {} })
  await owner.put(`/kovra/connections/${id}/credential`, { kind: 'password', username: 'u', password: 'p' })
  return id
}

test('both consoles see one connection, and a credential never follows it to another place', async ({
  operator,
  owner,
}) => {
  const seen = async (id: string) =>
    (await owner.get<{ connections: CompanyConnection[] }>('/kovra/connections')).connections.find((c) => c.id === id)
  const id = await signedInErp(operator, owner)
  const edit = (body: object) => operator.patch(`${KOVRA}/connections/${id}`, body)

  await edit(erp('https://erp.example/', { name: '云仓', definition: { id: 'erp', version: '1.1.0' } }))
  await operator.post(`${KOVRA}/connections/${id}/probe`)
  expect(await seen(id)).toMatchObject({
    name: '云仓',
    status: 'ready',
    lastProbeResult: { ok: true },
    bindings: [{ agentId }],
  })

  await edit(erp(undefined, { credentialMode: 'per_agent', handOverTo: agentId }))
  expect(await seen(id)).toMatchObject({ credential: null, accounts: [{ agentId, status: 'ready' }] })
  await edit(erp('https://other.example'))
  expect(await seen(id)).toMatchObject({ status: 'pending_auth', accounts: [] })

  await owner.put(`/kovra/connections/${id}/accounts/${agentId}/credential`, {
    kind: 'password',
    username: 'u',
    password: 'p',
  })
  await edit(erp('https://other.example', { execution: 'computer' }))
  expect(await seen(id)).toMatchObject({ status: 'pending_auth', accounts: [] })
})

test('a slot takes one connection, and a version must keep the tools that are bound', async ({ operator, owner }) => {
  const id = await signedInErp(operator, owner, ['report_export'])
  const bind = (to: string | undefined, more = {}) =>
    operator.post(`${KOVRA}/connections/${to}/bindings`, { agentId, tools: ['order_list'], scope: {}, ...more })
  const upgrade = operator.patch(
    `${KOVRA}/connections/${id}`,
    erp(undefined, { definition: { id: 'erp', version: '1.1.0' } }),
  )
  await expect(upgrade).rejects.toMatchObject({ code: 'bindings_incompatible' })
  await expect(bind(id)).rejects.toMatchObject({ code: 'binding_exists' })

  const binding = (await newest(operator))?.bindings[0]
  await operator.post(LIST, erp())
  const second = (await newest(operator))?.id
  await expect(bind(second)).rejects.toMatchObject({ code: 'slot_taken' })
  await operator.post(`${KOVRA}/connection-bindings/${binding?.id}/revoke`)
  await expect(bind(second, { tools: ['drop_tables'] })).rejects.toMatchObject({ status: 400 })
  await bind(second)
})

test('a name that leads inside is refused as it is connected to', async ({ server }) => {
  await expect(fetchOutside(server.app.url.replace('http://127.0.0.1', 'https://localhost'))).rejects.toThrow(
    'internal',
  )
})

test('an app is asked for its tools, reviewed and offered, and its token is kept nowhere', async ({
  operator,
  server,
}) => {
  const endpointUrl = server.app.url + EXAMPLE_APP_PATH
  const inspect = (bearerToken: string) =>
    operator.post<RemoteMcpInspection>(`${APPS}/inspect`, { endpointUrl, id: 'desk', bearerToken })
  const offered = async () =>
    (await operator.get<{ definitions: ConnectorDefinition[] }>(`${KOVRA}/connector-definitions`)).definitions.find(
      ({ id }) => id === 'desk',
    )
  await expect(inspect('wrong')).rejects.toMatchObject({ code: 'mcp_unauthorized' })
  const { rawTools, compiled, drift } = await inspect('t0ps3cret')
  expect(compiled.tools.map(({ risk }) => risk)).toEqual(['read', 'read', 'write', 'send', 'money'])
  expect(drift).toBeUndefined()

  const tools = [{ name: 'search_tickets' }, { name: 'gone' }, ...rawTools.slice(2)]
  const app = { id: 'desk', version: 1, name: '工单', endpointUrl, tools, authScheme: 'none' }
  await operator.post(APPS, { ...app, riskOverrides: { gone: 'permission' } })
  await expect(operator.post(APPS, app)).rejects.toMatchObject({ code: 'snapshot_exists' })
  await expect(operator.post(APPS, { ...app, id: 'erp', version: 9 })).rejects.toMatchObject({
    code: 'snapshot_exists',
  })
  expect((await offered())?.tools[1]).toMatchObject({ id: 'gone', risk: 'permission' })
  expect((await inspect('t0ps3cret')).drift).toEqual({
    ...{ drifted: true, previousVersion: 1 },
    ...{ added: ['get_ticket'], removed: ['gone'], schemaChanged: ['search_tickets'] },
  })

  await operator.post(LIST, erp(endpointUrl, { definition: { id: 'desk', version: '1' } }))
  expect(await newest(operator)).toMatchObject({ status: 'ready', credentialKinds: [] })
  await operator.post(`${APPS}/desk/versions/1/status`, { status: 'deprecated' })
  expect(await offered()).toBeUndefined()
  expect(readFileSync(join(server.dataDir, JOURNAL), 'utf8')).not.toContain('t0ps3cret')
})

test('the platform’s knowledge base is made once, and decides the company’s knowledge service', async ({
  operator,
  server,
}) => {
  const place = `${KOVRA}/companies/${companies.banshan}/platform-knowledge`
  const standing = async () => [
    (await operator.get<{ knowledge: PlatformKnowledgeState }>(place)).knowledge.state,
    flagsOf(server.app, companies.banshan).kovra_knowledge_service,
  ]
  expect(await standing()).toEqual(['none', false])
  await operator.post(place)
  await operator.post(place)
  expect(await standing()).toEqual(['active', true])
  await operator.post(`${place}/disable`)
  await operator.post(`${place}/rotate-key`)
  expect(await standing()).toEqual(['disabled', false])
  const [base, ...others] = server.app.db.connections.by('company', companies.banshan)
  expect(others).toEqual([])
  await operator.post(`${KOVRA}/connections/${base?.id}/enable`)
  expect(await standing()).toEqual(['active', true])
})

const git = { type: 'gitea', name: 'Git', config: { host: 'https://git.example' } }
const KILN = `${KOVRA}/connections/${connections.onComputer}`

// biome-ignore format: one a line
testRefusals([
  ...['https://u:p@erp.example', 'https://erp.example/?key=1', 'https://10.0.0.8', 'https://[::1]', 'https://localhost.', 'ftp://erp.example'].map(
    (address): Parameters<typeof testRefusals>[0][0] => ['operator', `POST ${LIST}`, 400, 'invalid_address', erp(address)],
  ),
  ['operator', `POST ${LIST}`, 400, 'invalid_address', { ...git, config: { host: 'http://git.example' } }],
  ['operator', `POST ${LIST}`, 400, 'type_unavailable', { ...git, type: 'viridar' }],
  ['operator', `POST ${LIST}`, 409, 'execution_unavailable', { ...git, execution: 'computer' }],
  ['operator', `POST ${KOVRA}/companies/${companies.banshan}/connections`, 403, 'computer_execution_disabled', erp(undefined, { execution: 'computer' })],
  ['operator', `PATCH ${KILN}`, 409, 'type_immutable', { ...git, type: 'github' }],
  ['operator', `POST ${KILN}/bindings`, 400, 'employee_binding_only', { agentId: null }],
  ['operator', `POST ${KILN}/bindings`, 409, 'not_declared_by_template', { agentId, tools: ['repo_read'] }],
  ['operator', `POST ${KILN}/bindings`, 404, undefined, { agentId: 'tally' }],
  ['operator', `POST ${APPS}/inspect`, 400, 'invalid_endpoint_url', { endpointUrl: 'http://127.0.0.1:9/mcp' }],
  ['operator', `POST ${APPS}/inspect`, 400, 'invalid_endpoint_url', { endpointUrl: 'https://169.254.169.254/mcp' }],
])
