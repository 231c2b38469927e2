import { expect } from 'vitest'
import type { DashboardData } from '@/core/api/company/dashboard'
import type { DocumentSummary } from '@/core/api/knowledge/documents'
import { type Caller, conversations, people } from '../testing'
import { test } from '../testing/fixture'

test('a repeated create makes one record for each person', async ({ owner, admin }) => {
  const create = async (caller: Caller) =>
    (await caller.post<DocumentSummary>('/documents', { title: 'Plan', requestId: 'r1' })).id
  const first = await create(owner)
  expect(await create(owner)).toBe(first)
  expect(await create(admin)).not.toBe(first)
})

test('the dashboard follows what people do, and shows nobody a foreign chat', async ({ owner, member }) => {
  const dashboard = (caller: Caller) => caller.get<DashboardData>('/kovra/dashboard')
  const waiting = async () => new Set((await dashboard(owner)).actionsRequired.map(({ kind }) => kind))
  expect(await waiting()).toEqual(new Set(['assigned_work', 'awaiting_reply', 'run_failed', 'dispatch_failed']))
  await owner.post(`/conversations/${conversations.withBookkeeper}/read`)
  const body = `@${people.departed.id} between us: [the list](https://x.y/${'z'.repeat(200)})`
  await owner.post(`/conversations/${conversations.withAdmin}/messages`, { body })
  expect(await waiting()).not.toContain('awaiting_reply')
  const excerpt = `@${people.departed.name} between us: the list`
  expect((await dashboard(owner)).activity[0]).toMatchObject({ kind: 'human_message', excerpt })
  expect(JSON.stringify(await dashboard(member))).not.toContain('between us')
  const { id } = await owner.post<DocumentSummary>('/documents', { title: 'In no project' })
  expect((await dashboard(owner)).knowledge[0]).toMatchObject({ id })
})
