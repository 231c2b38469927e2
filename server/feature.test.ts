import { once } from 'node:events'
import { expect, onTestFinished, test } from 'vitest'
import { WebSocket } from 'ws'
import type { Feature } from './feature'
import { features } from './features'
import { unavailable } from './http/refusal'
import { type Call, inCompany, signedIn } from './http/route'
import { cancelJob, job, later } from './jobs'
import type { SocketRoute } from './realtime/socket-route'
import { LAYERS } from './seed/layers'
import type { ServerOptions } from './server'
import { companies, conversations, people, startTestServer } from './testing'
import { DAY } from './time'

/** The real server with one more feature. */
async function serverWith(feature: Feature, options?: Partial<ServerOptions>) {
  const faults: string[] = []
  const log = (line: string) => faults.push(line)
  const server = await startTestServer({ features: [...features, feature], pace: 1, log, ...options })
  onTestFinished(() => server.stop())
  const company = () => server.app.db.companies.get(companies.songjian) ?? expect.unreachable()
  return { server, faults, company, owner: await server.signIn(people.owner.email) }
}

test('a write cannot wait, and a route that waits writes by itself', async () => {
  const rename = ({ db, company }: Call, slug: string) => db.companies.update(company, { slug }).slug
  const { owner, company, faults } = await serverWith({
    routes: [
      // @ts-expect-error: the types refuse it too
      inCompany('POST /trial/async', async (call) => {
        throw new Error(rename(call, 'lost'))
      }),
      inCompany.waiting('POST /trial/unwritten', async (call) => rename(call, 'lost')),
      inCompany.waiting('POST /trial/down', () => Promise.reject(unavailable('Down', 'down'))),
      inCompany.waiting('POST /trial/written', async (call) => {
        await call.timers.wait(0)
        return call.store.write(() => rename(call, 'kept'))
      }),
    ],
  })
  await expect(owner.post('/trial/async')).rejects.toMatchObject({ status: 500 })
  await expect(owner.post('/trial/unwritten')).rejects.toMatchObject({ status: 500 })
  await expect(owner.post('/trial/down')).rejects.toMatchObject({ status: 503, code: 'down' })
  expect([company().slug, faults.length]).toEqual(['songjian', 2])
  expect([await owner.post('/trial/written'), company().slug]).toEqual(['kept', 'kept'])
})

test('a parameter hides no word, whichever is listed first, and null stays null', async () => {
  const { owner } = await serverWith({
    routes: [signedIn('GET /trial/:id', () => {}), signedIn('GET /trial/none', () => null)],
  })
  expect([await owner.get('/trial/one'), await owner.get('/trial/none')]).toEqual([{}, null])
})

const step = job('trial', 'companies', () => {})

test.each<[string, Feature]>([
  ['would never be reached', { routes: [signedIn('GET /conversations/:other/messages', () => {})] }],
  ['only words and :parameters', { routes: [signedIn('GET /conversations/*', () => {})] }],
  ['Two socket routes', { socketRoutes: [{ path: '/ws', open() {} }] }],
  ['Two jobs', { jobs: [step, step] }],
])('the start fails: %s', (message, feature) => expect(serverWith(feature)).rejects.toThrow(message))

test('a job runs once, goes on after a restart, and leaves nothing when it fails', async () => {
  let failing = true
  const second = job('trial.second', 'companies', ({ db }, company) => {
    db.companies.update(company, { slug: `${company.slug} 2` })
    if (failing) throw new Error('halfway')
  })
  const first = job('trial.first', 'companies', (app, company) => {
    later(app, second, app.db.companies.update(company, { slug: `${company.slug} 1` }), 0)
  })
  const never = job('trial.never', 'companies', ({ db }, company) => db.companies.update(company, { slug: 'early' }))
  const { server, company, faults } = await serverWith({ jobs: [first, second, never, step] })
  expect(() => server.write(() => later(server.app, { ...step, name: 'unlisted' }, company(), 0))).toThrow('unlisted')

  server.write(() => {
    later(server.app, never, company(), 0)
    later(server.app, never, company(), 40 * DAY)
    later(server.app, step, company(), DAY)
    cancelJob(server.app, step, company())
    later(server.app, first, company(), 0)
  })
  await expect.poll(() => faults).toHaveLength(1)
  expect(company().slug).toBe('songjian 1')

  failing = false
  await server.restart()
  await expect.poll(() => company().slug).toBe('songjian 1 2')
  expect(server.app.db.jobs.all().map((waiting) => waiting.step)).toEqual(['trial.never'])
})

test('a ticket opens its own route once, and the socket ends with its fault or its session', async () => {
  const open: SocketRoute<string>['open'] = (_, socket, { user, subject }) => {
    socket.on('message', (data) => JSON.parse(String(data)))
    socket.send(`${user.id} ${subject}`)
  }
  const single: SocketRoute<string> = { path: '/api/trial/single', open }
  const again: SocketRoute<string> = { path: '/api/trial/again', open, reusable: true, refusalCode: 4004 }
  const { server, owner, faults } = await serverWith({ socketRoutes: [single, again] })
  const session = server.app.db.sessions.by('user', owner.userId)[0] ?? expect.unreachable()
  const issue = (route: SocketRoute<string>, lifetimeMs?: number) =>
    server.app.tickets.issue(route, session, 'desk', lifetimeMs)
  const connect = (path: string, ticket: string) =>
    new WebSocket(`${server.url.replace('http', 'ws')}${path}?ticket=${ticket}`)
  const next = async (socket: WebSocket, event: 'message' | 'close') => String((await once(socket, event))[0])

  const ticket = issue(single)
  await expect(next(connect('/ws', ticket), 'message')).rejects.toThrow('401')
  await expect(next(connect('/api/trial/nowhere', ticket), 'message')).rejects.toThrow('404')
  const socket = connect(single.path, ticket)
  expect(await next(socket, 'message')).toBe('lin desk')
  await expect(next(connect(single.path, ticket), 'message')).rejects.toThrow('401')
  socket.send('not JSON')
  expect([await next(socket, 'close'), faults.length]).toEqual(['1011', 1])

  expect(await next(connect(again.path, issue(again, -1)), 'close')).toBe('4004')
  const lasting = issue(again)
  const twice = [connect(again.path, lasting), connect(again.path, lasting)]
  await Promise.all(twice.map((each) => next(each, 'message')))
  await Promise.all([...twice.map((each) => next(each, 'close')), owner.post('/auth/logout')])
  expect(await next(connect(again.path, lasting), 'close')).toBe('4004')
})

test('a socket whose other end never reads is closed, and the others go on', async () => {
  const { server, owner } = await serverWith({})
  const admin = await server.signIn(people.admin.email)
  const [idle, reader] = [await owner.listen(), await admin.listen()]
  idle.socket.pause()
  const tellAll = () => {
    server.say(conversations.empty, people.admin.id, 'x'.repeat(2 ** 20))
    return [server.socketCount(owner.userId), server.socketCount(admin.userId)]
  }
  await expect.poll(tellAll, { interval: 5, timeout: 10_000 }).toEqual([0, 1])
  expect(await reader.heard('message.new')).not.toEqual([])
})

test.each([
  [[], 'base last'],
  [['crowd', 'harbor'], 'base harbor crowd last'],
  [LAYERS, 'base harbor history crowd last'],
] as const)('asked for %j, the seed runs %s, once, and starts no job', async (layers, expected) => {
  const ran: string[] = []
  const examples = Object.fromEntries([...LAYERS, 'last'].map((layer) => [layer, () => ran.push(layer)]))
  const jobs: unknown[] = []
  const { server } = await serverWith({ examples, start: ({ db }) => jobs.push(...db.jobs.all()) }, { layers })
  await server.restart()
  expect([ran.join(' '), jobs]).toEqual([expected, []])
})
