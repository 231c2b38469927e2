import { afterAll, beforeAll, expect, test } from 'vitest'
import { features } from './features'
import type { Guard, Route } from './http/route'
import { createSite } from './site'
import type { Row, Table } from './store/table'
import { companies, people, type SignedIn, startTestServer, type TestServer } from './testing'

/** Every route of every feature is tried here, so a new one needs no line, unless it is open to all. */
const routes = features.flatMap((feature) => feature.routes ?? [])

const OPEN = [
  'GET /invitations/:token',
  'GET /kovra/client-policy',
  'POST /kovra/auth/code/request',
  'POST /kovra/auth/code/verify',
  'POST /kovra/auth/link',
  'GET /kovra/t3code/ui/:file',
  'GET /kovra/t3code/ui/:sessionId/:resource',
  'POST /kovra/t3code/ui/:sessionId/:resource',
  'POST /kovra/t3code/ui/:sessionId/close',
  'PUT /kovra/relay/parts/:transferId/:partNumber',
  'GET /updates/:area/:name/:version/:file',
  'POST /examples/mcp',
  'POST /runtime/pair',
  'POST /runtime/report',
]

const OF_A_COMPANY: Guard[] = ['inCompany', 'asManager', 'asOwner']

let server: TestServer
let site: ReturnType<typeof createSite>

beforeAll(async () => {
  server = await startTestServer()
  server.app.timers.stop()
  site = createSite(server.app, routes, undefined)
})
afterAll(() => server.stop())

const guardedBy = (...guards: Guard[]) => routes.filter(({ guard }) => guards.includes(guard))
const under = (prefix: string) => routes.filter(({ address }) => address.includes(` ${prefix}`))

/** In this process, because there are thousands. `id` stands for each parameter but the company. */
async function statusOf({ address }: Route, who: SignedIn | undefined, id = 'nothing'): Promise<number> {
  const [method, path = ''] = address.split(' ')
  const filled = path
    .replace(':companyId', who?.companyId ?? companies.songjian)
    .replace(/:\w+/g, encodeURIComponent(id))
  const headers = who && { authorization: `Bearer ${who.token}`, 'x-company-id': who.companyId }
  return (await site.request(`/api${filled}`, { method, headers })).status
}

async function notAnswered(status: number, tried: Route[], who?: SignedIn): Promise<string[]> {
  const others = []
  for (const route of tried) if ((await statusOf(route, who)) !== status) others.push(route.address)
  return others.sort()
}

test('signed out, only the ways in are open', async () => {
  expect(await notAnswered(401, routes)).toEqual(OPEN.toSorted())
})

const operators = [...guardedBy('asOperator'), ...under('/admin/')]

test.each([
  ['the owner of another company', people.englishOwner, guardedBy(...OF_A_COMPANY)],
  ['someone who has left', people.departed, guardedBy(...OF_A_COMPANY)],
  ['an operator, who is no member,', people.operator, guardedBy(...OF_A_COMPANY)],
  ['a member', people.member, [...guardedBy('asManager', 'asOwner'), ...operators]],
  ['an admin', people.admin, [...guardedBy('asOwner'), ...operators]],
  ['an owner', people.owner, operators],
])('%s is refused wherever the guard asks for more', async (_, { email }, tried) => {
  expect(tried).not.toEqual([])
  expect(await notAnswered(403, tried, await server.signIn(email, companies.songjian))).toEqual([])
})

test('from one’s own company, the records of another are as if they did not exist', async () => {
  const stranger = await server.signIn(people.englishOwner.email)
  const foreign = () =>
    Object.values<Table<Row>>({ ...server.app.db }).map((table) =>
      table.all().filter((row) => 'companyId' in row && row.companyId === companies.songjian),
    )
  const before = foreign()
  const ids = [people.admin.id, ...before.flatMap((rows) => rows[0]?.id ?? [])]
  const reached = []
  for (const route of guardedBy(...OF_A_COMPANY).filter(({ address }) => /:(?!companyId)/.test(address))) {
    const usual = await statusOf(route, stranger)
    for (const id of ids) {
      const status = await statusOf(route, stranger, id)
      if (status === 500 || (status < 400 && status !== usual)) reached.push(`${route.address} with ${id}: ${status}`)
    }
  }
  expect(reached).toEqual([])
  expect(foreign()).toEqual(before)
})
