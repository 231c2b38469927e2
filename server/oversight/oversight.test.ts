import { expect } from 'vitest'
import type { AuditEvent, OversightHistory, OversightList } from '@/core/api/company/oversight'
import { companies, conversations, employees, people } from '../testing'
import { test } from '../testing/fixture'

const LIST = '/kovra/admin/agent-conversations'

test('pages hold each conversation with an employee once, and what people say among themselves stays closed', async ({
  admin,
  server,
}) => {
  const all = (await admin.get<OversightList>(`${LIST}?limit=100`)).conversations
  const paged: string[] = []
  for (let before: string | null = ''; before !== null; ) {
    const page: OversightList = await admin.get(`${LIST}?limit=4&before=${encodeURIComponent(before)}`)
    paged.push(...page.conversations.map(({ id }) => id))
    before = page.nextBefore
  }
  expect(paged).toEqual(all.map(({ id }) => id))
  expect(paged).toContain(conversations.withWriter)
  expect(paged).not.toContain(conversations.withMember)
  for (const part of ['messages', 'live-calls'])
    await expect(admin.get(`${LIST}/${conversations.withMember}/${part}`)).rejects.toMatchObject({ status: 404 })

  server.say(conversations.launch, people.owner.id, `@${employees.departed.id} 以前是怎么写的？`)
  const mentioned = await admin.get<OversightList>(`${LIST}?q=${encodeURIComponent(`@${employees.departed.name}`)}`)
  expect(mentioned.conversations).toMatchObject([{ id: conversations.launch }])

  const narrowed = `${LIST}?kind=direct&agentId=${employees.writer.id}&personId=${people.owner.id}`
  expect(await admin.get(narrowed)).toMatchObject({ conversations: [{ id: conversations.withWriter }] })
  const flagOff = await server.signIn(people.thirdOwner.email, companies.banshan)
  await expect(flagOff.get(LIST)).rejects.toMatchObject({ status: 403 })
})

test('no way into a conversation goes unlogged, and reading on adds no line', async ({ admin, owner, stranger }) => {
  const readers = async (caller = owner) =>
    (await caller.get<{ rows: AuditEvent[] }>('/kovra/admin/audit-events?kind=agent_chat_oversight_viewed')).rows.map(
      ({ actor }) => actor?.userId,
    )
  const messages = `${LIST}/${conversations.launch}/messages`

  const newest = await admin.get<OversightHistory>(messages)
  const first = newest.messages[0]?.sequence ?? 0
  const older = await admin.get<OversightHistory>(`${messages}?before=${first}`)
  expect(older.messages.at(-1)?.sequence).toBe(first - 1)
  expect(await readers()).toEqual([people.admin.id])

  await owner.get(`${messages}?before=999999`)
  expect(await readers()).toEqual([people.owner.id, people.admin.id])
  expect(await readers(stranger)).toEqual([])
})
