import { expect, vi } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import type { DashboardData } from '@/core/api/company/dashboard'
import type { DocumentSummary } from '@/core/api/knowledge/documents'
import type { CalendarEvent } from '@/core/api/work/calendar'
import { runCalendar } from '../calendar/clock'
import { type Caller, conversations } from '../testing'
import { test } from '../testing/fixture'
import { fromNow, MINUTE } from '../time'

test('a repeated create makes one record for each person', async ({ owner, admin }) => {
  const create = async (caller: Caller) =>
    (await caller.post<DocumentSummary>('/documents', { title: 'Plan', requestId: 'r1' })).id
  const first = await create(owner)
  expect(await create(owner)).toBe(first)
  expect(await create(admin)).not.toBe(first)
})

test('a task reminds once and fires once, and a private one stays unheard by others', async ({
  server,
  owner,
  admin,
}) => {
  const [ear, otherEar] = [await admin.listen(), await (await server.signIn('he@songjian.example')).listen()]
  const task = {
    kind: 'agent_task',
    title: 'Count',
    assigneeId: 'guan',
    targetConversationId: conversations.care,
    isPrivate: true,
  }
  const times = { startAt: fromNow(10 * MINUTE), reminderMinutesBefore: 5, reminderChannel: 'toast' }
  const { event } = await admin.post<{ event: CalendarEvent }>('/calendar/events', { ...task, ...times })
  const start = Date.now()
  for (const minutes of [1, 6, 7, 11, 12]) {
    vi.setSystemTime(start + minutes * MINUTE)
    server.write(() => runCalendar(server.app))
  }
  vi.useRealTimers()

  expect(await ear.heard('calendar.reminder')).toMatchObject([{ eventId: event.id, leadMinutes: 5 }])
  expect(await otherEar.heard('calendar.changed')).toEqual([])
  const messages = await owner.get<ApiMessage[]>(`/conversations/${conversations.care}/messages`)
  expect(messages.filter(({ body }) => body.includes(event.id))).toHaveLength(1)
  expect(await owner.get(`/calendar/events/${event.id}`)).toMatchObject({ event: { status: 'done' } })
})

test('the dashboard follows what people do, and shows nobody a foreign chat', async ({ owner, member }) => {
  const dashboard = (caller: Caller) => caller.get<DashboardData>('/kovra/dashboard')
  const waiting = async () => new Set((await dashboard(owner)).actionsRequired.map(({ kind }) => kind))
  expect(await waiting()).toEqual(new Set(['assigned_work', 'awaiting_reply', 'run_failed', 'dispatch_failed']))
  await owner.post(`/conversations/${conversations.withBookkeeper}/read`)
  await owner.post(`/conversations/${conversations.withAdmin}/messages`, { body: 'between us' })
  expect(await waiting()).not.toContain('awaiting_reply')
  expect((await dashboard(owner)).activity[0]).toMatchObject({ kind: 'human_message', excerpt: 'between us' })
  expect(JSON.stringify(await dashboard(member))).not.toContain('between us')
})
