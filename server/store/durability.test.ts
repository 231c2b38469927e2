import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { appendFileSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/messages'
import { type Caller, conversations, people, startTestServer, type TestServer } from '../testing'
import { test } from '../testing/fixture'

const path = `/conversations/${conversations.empty}/messages`
const journalOf = (server: TestServer) => join(server.dataDir, 'records.jsonl')
const bodies = async (caller: Caller) => (await caller.get<ApiMessage[]>(`${path}?limit=500`)).map(({ body }) => body)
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
    writeFileSync(journalOf(server), readFileSync(journalOf(server), 'utf8').replace('"second"', '\0\0'))
    appendFileSync(journalOf(server), '[["messages","m-torn",{"id":"m-to')
  })
  await owner.post(path, { body: 'fourth' })
  await server.restart()
  expect(await bodies(owner)).toEqual(['first', 'third', 'fourth'])
  expect(setAside(server)).toHaveLength(1)
})

test('a file of nonsense is kept, and the examples start anew', async ({ server }) => {
  await server.restart(() => writeFileSync(journalOf(server), '{"not": "ours"}\n\u0001\u0002'))
  const owner = await server.signIn(people.owner.email)
  expect(await owner.get('/conversations')).not.toEqual([])
  expect(setAside(server).map((name) => readFileSync(join(server.dataDir, name), 'utf8'))).toEqual([
    expect.stringContaining('ours'),
  ])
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

test('an answer that was owed is given after a restart, once', async ({ server, owner }) => {
  const chat = `/conversations/${conversations.withSteward}/messages`
  server.app.settings.pace = 100
  const { sequence } = await owner.post<ApiMessage>(chat, { body: '今天先做什么？' })
  await server.restart()
  const answers = async () => (await owner.get<ApiMessage[]>(chat)).slice(sequence).map(({ authorId }) => authorId)
  await expect.poll(answers, { timeout: 10_000 }).toEqual(['guan'])
  await server.restart()
  expect(server.app.db.turns.all()).toEqual([])
})
