import { expect } from 'vitest'
import type { ApiMessage } from '@/core/api/chat/messages'
import { conversations as chats, type TestServer } from '../testing'
import { test } from '../testing/fixture'

const messages = (id: string) => `/conversations/${id}/messages`
const allAnswered = (server: TestServer) =>
  expect.poll(() => server.app.db.turns.all(), { timeout: 10_000 }).toEqual([])

test('an employee thinks, types, writes in pieces and stores what it wrote', async ({ server, owner }) => {
  const ear = await owner.listen()
  await owner.post(messages(chats.withSteward), { body: '给我一张表格' })
  await allAnswered(server)
  const pieces = await ear.heard('message.delta')
  const answer = (await ear.heard('message.new')).at(-1)?.message
  expect(answer).toMatchObject({
    id: pieces[0]?.messageId,
    sequence: pieces[0]?.sequence,
    body: pieces.map(({ delta }) => delta).join(''),
  })
  expect(ear.events.map(({ type }) => type).join(' ')).toMatch(
    /^hello message.new participants.status typing (message.delta ){5,20}message.new message.delta typing participants.status$/,
  )
  expect((await ear.heard('participants.status')).map(({ status }) => status)).toEqual(['thinking', 'avail'])
})

test.for([
  ['nobody without a mention', chats.care, 'write to bob@mei.example', []],
  ['only the one who is mentioned', chats.care, '@guan 看一下', ['guan text']],
  ['everyone for @all', chats.care, '@all 看一下', ['guan text', 'mei text']],
  ['with a tool', chats.withBookkeeper, '对一下账', ['qing text', 'qing tool']],
  ['with a notice when its computer is offline', chats.withFailing, '修一下图', ['zhu system']],
] as const)('who answers: %s', async ([, chat, body, expected], { server, owner }) => {
  const { sequence } = await owner.post<ApiMessage>(messages(chat), { body })
  await allAnswered(server)
  const answers = (await owner.get<ApiMessage[]>(messages(chat))).slice(sequence)
  expect(answers.map(({ authorId, kind }) => `${authorId} ${kind}`).sort()).toEqual(expected)
})

test('an approved request opens the gate, and says so in the chat', async ({ admin, member }) => {
  const ear = await member.listen()
  await admin.post('/kovra/approvals/approval-access/approve')
  expect(await ear.heard('message.new')).toMatchObject([{ conversationId: chats.memberWithGatedPending }])
  expect(await member.get('/kovra/agent-access/you')).toMatchObject({ usable: true, pending: null })
})
