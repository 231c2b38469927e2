import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { HandoffRequest } from '@/core/api/inbox/credential-handoffs'
import { JOURNAL } from '../store/data-folder'
import { type Caller, connections, people } from '../testing'
import { test } from '../testing/fixture'

async function askMember(owner: Caller, connectionId: string) {
  await owner.post('/kovra/handoff', { connectionId, agentId: null, assigneeId: people.member.id })
  const { requests } = await owner.get<{ requests: HandoffRequest[] }>('/kovra/handoff')
  return `/kovra/handoff/${requests.at(-1)?.id}`
}

test('a replacement takes effect only once it passes, and nothing typed is stored', async ({
  server,
  owner,
  member,
}) => {
  const stored = () => server.app.db.connections.get(connections.shared)?.shared
  const before = stored()
  const submit = (path: string, password: string) =>
    member.post(`${path}/submit`, { credential: { kind: 'password', username: 'typed-name', password } })

  const first = await askMember(owner, connections.shared)
  for (const code of ['credential_rejected', 'credential_rejected', 'too_many_attempts', 'handoff_closed']) {
    await expect(submit(first, 'wrong-typed-secret')).rejects.toMatchObject({ code })
  }
  expect(stored()).toEqual(before)

  const answer = await submit(await askMember(owner, connections.shared), 'typed-secret')
  expect(answer).toMatchObject({ card: { status: 'done', replaces: true } })
  expect(stored()).not.toEqual(before)
  expect(JSON.stringify(answer) + readFileSync(join(server.dataDir, JOURNAL))).not.toMatch(/typed-(name|secret)/)
})

test('what only a computer can test is saved when the person agrees, and not for one who was replaced', async ({
  owner,
  member,
}) => {
  const credential = { kind: 'private_key', value: 'key' }
  const first = await askMember(owner, connections.onComputer)
  await owner.post(`${first}/reassign`, { assigneeId: people.admin.id })
  await expect(member.post(`${first}/submit`, { credential })).rejects.toMatchObject({ code: 'handoff_closed' })

  const submit = `${await askMember(owner, connections.onComputer)}/submit`
  await expect(member.post(submit, { credential })).rejects.toMatchObject({ code: 'save_before_test' })
  expect(await member.post(submit, { credential, saveUnverified: true })).toMatchObject({ card: { status: 'done' } })
})
