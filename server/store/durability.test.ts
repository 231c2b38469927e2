import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  appendFileSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import { features } from '../features'
import { type Caller, conversations, people, startTestServer, type TestServer } from '../testing'
import { test } from '../testing/fixture'
import { type Entry, Journal } from './journal'
import { Table } from './table'

const path = `/conversations/${conversations.empty}/messages`
const journalOf = (server: TestServer) => join(server.dataDir, 'records.jsonl')
const bodies = async (caller: Caller) => (await caller.get<ApiMessage[]>(`${path}?limit=500`)).map(({ body }) => body)
const damage = (server: TestServer, spoil: (journal: string) => string) =>
  writeFileSync(journalOf(server), spoil(readFileSync(journalOf(server), 'utf8')))
/** Older data has none. */
const CHECKSUM_OF_FIRST = /("first".*) \w{8}$/m
const setAside = (server: TestServer) => readdirSync(server.dataDir).filter((name) => name.includes('damaged'))

test('a kill in the middle of writing loses nothing that was answered', async ({ server, owner }) => {
  const answered: string[] = []
  await server.restart(async () => {
    const env = { ...process.env, PORT: new URL(server.url).port, DATA_DIR: server.dataDir }
    const child = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { env })
    const exited = once(child, 'exit')
    await once(child.stdout, 'data')
    const sends = Array.from({ length: 60 }, async (_, index) => {
      answered.push((await owner.post<ApiMessage>(path, { body: `No. ${index}` })).body)
      if (answered.length === 20) child.kill('SIGKILL')
    })
    await Promise.allSettled(sends)
    child.kill('SIGKILL')
    await exited
  })
  expect(answered.length).toBeGreaterThanOrEqual(20)
  expect(await bodies(owner)).toEqual(expect.arrayContaining(answered))
})

test('damaged lines are set aside, and the rest goes on', async ({ server, owner }) => {
  for (const body of ['first', 'second', 'third']) await owner.post(path, { body })
  await server.restart(() => {
    damage(server, (journal) => journal.replace('"second"', '"secund"').replace(CHECKSUM_OF_FIRST, '$1'))
    appendFileSync(journalOf(server), '[["messages","m-torn",{"id":"m-to')
  })
  await owner.post(path, { body: 'fourth' })
  await server.restart()
  expect(await bodies(owner)).toEqual(['first', 'third', 'fourth'])
  expect(setAside(server)).toHaveLength(1)
})

test('a disk without room for a second copy of the data still lets the server start', async ({ server, owner }) => {
  await owner.post(path, { body: 'first' })
  await server.restart(() => {
    appendFileSync(journalOf(server), '[["messages","m-torn",{"id":"m-to')
    symlinkSync('/dev/full', `${journalOf(server)}.new`)
  })
  await owner.post(path, { body: 'second' })
  await server.restart()
  expect(await bodies(owner)).toEqual(['first', 'second'])
})

test('what a start repairs waits for room on the disk, and is saved by the first write', () => {
  const path = join(mkdtempSync(join(tmpdir(), 'journal-')), 'records.jsonl')
  onTestFinished(() => rmSync(dirname(path), { recursive: true }))
  const entry = (id: string): Entry => ['messages', id, { id }]
  symlinkSync('/dev/full', `${path}.new`)
  const journal = new Journal(path, () => {})
  journal.start([], [entry('repaired')])
  expect(readFileSync(path, 'utf8')).toBe('')
  journal.append([entry('written')])
  expect(new Journal(path, () => {}).read(['messages'])).toEqual([entry('repaired'), entry('written')])
})

test('a message that a later line brings back keeps its place', async ({ server, owner }) => {
  const { id } = await owner.post<ApiMessage>(path, { body: 'first' })
  await owner.post(path, { body: 'second' })
  await owner.post(`/messages/${id}/reactions`, { emoji: '👍' })
  await server.restart(() => damage(server, (journal) => journal.replace('"first"', '\0')))
  expect(await owner.post(path, { body: 'third' })).toMatchObject({ sequence: 3 })
  expect(await bodies(owner)).toEqual(['first', 'second', 'third'])
})

test('records that name lost ones keep no list from being read', async ({ server, owner }) => {
  const lost = /^\[\["\w+","(zhou|yan|p-spring|c-care|board-launch|pc-cloud|m-shipping|songjian-gaiwan|harbor)"/gm
  await server.restart(() => damage(server, (journal) => journal.replace(lost, '')))
  const routes = features.flatMap(({ routes = [] }) => routes).filter(({ guard }) => guard !== 'asOperator')
  const reads = routes.flatMap(({ address }) => address.match(/^GET (\/[^:]+)$/)?.[1] ?? [])
  reads.push(`/conversations/${conversations.launch}/messages`, `/companies/${owner.companyId}/members`, '/search?q=的')
  // Some are refused, for a setting or a missing query; none may break.
  for (const read of reads) expect((await owner.request('GET', read)).status, read).toBeLessThan(500)
})

test('a file of nonsense is kept, and the examples start anew', async ({ server }) => {
  await server.restart(() => writeFileSync(journalOf(server), '{"not": "ours"}\n\u0001\u0002'))
  const owner = await server.signIn(people.owner.email)
  expect(await owner.get('/conversations')).not.toEqual([])
  expect(setAside(server).map((name) => readFileSync(join(server.dataDir, name), 'utf8'))).toEqual([
    expect.stringContaining('ours'),
  ])
})

test('nesting is refused in a request and in a write, and is set aside where it was stored before', async ({
  server,
  owner,
}) => {
  const nested = (depth: number) => `${'{"a":'.repeat(depth)}1${'}'.repeat(depth)}`
  await owner.put('/me/preferences', { kept: true })
  await expect(owner.put('/me/preferences', Buffer.from(nested(4108)))).rejects.toMatchObject({ status: 400 })
  const user = { ...server.app.db.users.get(owner.userId), id: owner.userId }
  expect(() => server.write(() => server.app.db.users.update(user, { preferences: JSON.parse(nested(300)) }))).toThrow(
    'too deep',
  )

  const line = JSON.stringify([['users', user.id, user]]).replace('{"kept":true}', nested(50_000))
  await server.restart(() => appendFileSync(journalOf(server), `${line}\n`))
  expect(await owner.get('/me/preferences')).toEqual({ kept: true })
  expect(setAside(server)).toHaveLength(1)
})

test('the data of another version is set aside whole, and the examples start anew', async () => {
  const said: string[] = []
  const server = await startTestServer({ log: (line) => said.push(line) })
  const stamp = join(server.dataDir, 'version')
  for (const age of [() => rmSync(stamp), () => writeFileSync(stamp, '1\n')]) {
    server.say(conversations.empty, 'zhou', 'from before')
    await server.restart(age)
    const aside = said.pop()?.match(/set aside in (.*);/)?.[1] ?? ''
    expect(readFileSync(join(aside, 'records.jsonl'), 'utf8')).toContain('from before')
    expect(readdirSync(aside)).toEqual(expect.arrayContaining(['uploads', 'signing.key']))
    expect(await bodies(await server.signIn(people.owner.email))).toEqual([])
  }
  await server.restart()
  expect(said).toEqual([])
  await server.stop()
})

test('a write that fails halfway changes nothing and tells nobody', async ({ server, owner }) => {
  const ear = await owner.listen()
  const failing = () => {
    server.say(conversations.empty, 'zhou', 'never')
    throw new Error('halfway')
  }
  expect(() => server.write(failing)).toThrow('halfway')
  expect(await ear.heard('message.new')).toEqual([])
  expect(await owner.post(path, { body: 'first' })).toMatchObject({ sequence: 1 })
})

test('a server whose folder was taken over by another refuses to write', async ({ server, owner }) => {
  server.app.settings.log = () => {}
  await (await startTestServer({ dataDir: server.dataDir })).stop()
  await expect(owner.post(path, { body: 'lost' })).rejects.toMatchObject({ status: 500 })
})

test('a message costs one short line, however many there are', async ({ server, owner }) => {
  server.fill(conversations.empty, 10_000)
  const before = statSync(journalOf(server))
  await owner.post(path, { body: 'one more' })
  const after = statSync(journalOf(server))
  expect(after.ino).toBe(before.ino)
  expect(after.size - before.size).toBeLessThan(500)
})

test('an answer that a restart cut short is finished, and no part of it stands twice', async ({ server, owner }) => {
  const chat = `/conversations/${conversations.withBookkeeper}/messages`
  const { socket } = await owner.listen()
  // The employee stays in the pause after its tool for as long as this server lives.
  server.app.hub.courier = (event) => {
    if (event.type !== 'message.new' || event.message.kind !== 'tool') return
    server.app.settings.pace = 1000
    socket.close()
  }
  const [{ sequence }] = await Promise.all([owner.post<ApiMessage>(chat, { body: '对一下账' }), once(socket, 'close')])
  await server.restart()
  const answers = async () => (await owner.get<ApiMessage[]>(chat)).slice(sequence).map(({ kind }) => kind)
  await expect.poll(answers, { timeout: 10_000 }).toEqual(['tool', 'text'])
  await server.restart()
  expect(server.app.db.turns.all()).toEqual([])
})

test('a row that was stored before a field was added gets its default', () => {
  const kilns = new Table<{ id: string; status: string }>().withDefaults({ status: 'cold' })
  kilns.restore('old', { id: 'old' })
  expect(kilns.get('old')).toEqual({ id: 'old', status: 'cold' })
})
