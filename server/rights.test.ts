import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Caller, conversations as chats, companies, people, startTestServer, type TestServer } from './testing'

type Who = 'owner' | 'admin' | 'member' | 'stranger' | 'intruder' | 'departed'

let server: TestServer
let callers: Record<Who, Caller>
const saved = () => readFileSync(join(server.dataDir, 'records.jsonl'), 'utf8')

beforeAll(async () => {
  server = await startTestServer()
  server.app.timers.stop()
  callers = {
    owner: await server.signIn(people.owner.email),
    admin: await server.signIn(people.admin.email),
    member: await server.signIn(people.member.email),
    stranger: await server.signIn(people.englishOwner.email),
    intruder: await server.signIn(people.englishOwner.email, companies.songjian),
    departed: await server.signIn(people.departed.email, companies.songjian),
  }
})
afterAll(() => server.stop())

const text = { body: 'hello' }
const company = `/companies/${companies.songjian}`

// biome-ignore format: one case a line
const refusals: [Who, request: string, status: number, code?: string, body?: object][] = [
  ['intruder', 'GET /participants', 403],
  ['departed', 'GET /conversations', 403],
  ['stranger', `GET ${company}/members`, 403],
  ['stranger', `GET /conversations/${chats.launch}/messages`, 404],
  ['stranger', 'GET /boards/board-launch', 404],
  ['stranger', 'PUT /documents/doc_tone', 404, undefined, { title: 'Mine' }],
  ['stranger', 'POST /conversations/direct', 400, undefined, { otherId: 'zhou' }],
  ['owner', `GET /conversations/${chats.englishGroup}/messages`, 404],
  ['owner', 'GET /admin/me', 403],
  ['admin', `GET /conversations/${chats.withSteward}/messages`, 404],
  ['admin', `POST /conversations/${chats.withSteward}/messages`, 404, undefined, text],
  ['admin', `POST /conversations/${chats.withSteward}/typing`, 404],
  ['member', 'POST /messages/m-guji/reactions', 404, undefined, { emoji: '👍' }],
  ['owner', `POST /conversations/${chats.care}/messages`, 400, undefined, { ...text, quotedMessageId: 'm-shipping' }],
  ['owner', `POST /conversations/${chats.care}/messages`, 400, undefined, { body: ' \u200B' }],
  ['owner', `POST /conversations/${chats.archived}/messages`, 409, 'conversation_archived', text],
  ['owner', `POST /conversations/${chats.archived}/members`, 409, 'conversation_archived', { id: 'zhou' }],
  ['owner', `POST /conversations/${chats.ofArchivedProject}/messages`, 409, 'project_archived', text],
  ['owner', `POST /kovra/groups/${chats.ofArchivedProject}/archive`, 409, 'project_archived', { archive: false }],
  ['owner', 'POST /conversations', 409, 'project_archived', { title: 'Late', projectId: 'p-gifts' }],
  ['owner', `POST /conversations/${chats.withAdmin}/members`, 400, undefined, { id: 'he' }],
  ['member', `POST /conversations/${chats.memberWithGated}/messages`, 403, 'org_scope_denied', text],
  ['member', 'POST /polls', 403, 'org_scope_denied', { conversationId: chats.memberWithGated, question: 'Now?', mode: 'single', options: ['Yes', 'No'] }],
  ['member', `POST /conversations/${chats.everyone}/messages`, 403, 'org_scope_denied', { body: '@shi hello' }],
  ['member', `POST /conversations/${chats.care}/members`, 403, 'org_scope_denied', { id: 'shi' }],
  ['member', 'POST /conversations', 403, 'org_scope_denied', { title: 'Clay', members: ['shi'] }],
  ['member', 'POST /email/send', 403, 'org_scope_denied', { ...text, subject: 'Clay', to: ['shi'] }],
  ['member', 'POST /kovra/agent-access/you/requests', 409, 'approval_pending'],
  ['member', 'POST /kovra/agent-access/ledger/requests', 403],
  ['member', 'POST /kovra/approvals/approval-access/approve', 403, 'approval_forbidden'],
  ['admin', 'GET /peek/agent-chats', 403],
  ['admin', `GET /peek/agent-chats/${chats.privatePair}/messages`, 403],
  ['owner', `GET /peek/agent-chats/${chats.memberWithGated}/messages`, 404],
  ['owner', `POST /conversations/${chats.privatePair}/messages`, 404, undefined, text],
  ['member', `POST /kovra/groups/${chats.care}/kick`, 403, 'not_group_manager', { participantId: 'zhou' }],
  ['owner', `POST /kovra/groups/${chats.care}/kick`, 409, 'not_a_member', { participantId: 'gu' }],
  ['owner', `POST /kovra/groups/${chats.care}/owner`, 400, 'owner_must_be_member', { userId: 'mei' }],
  ['owner', `POST /conversations/${chats.care}/leave`, 409, 'owner_must_transfer'],
  ['member', `GET ${company}/invitations`, 403],
  ['admin', `POST ${company}/invitations`, 403, undefined, { multiUse: true, role: 'admin' }],
  ['admin', `PATCH ${company}/members/he`, 403, undefined, { role: 'admin' }],
  ['admin', `DELETE ${company}/members/lin`, 403],
  ['member', `DELETE ${company}/members/gu`, 403],
  ['admin', `DELETE ${company}`, 403, undefined, { confirmation: '松间陶作' }],
  ['owner', `DELETE ${company}`, 400, undefined, { confirmation: '松间' }],
  ['owner', 'DELETE /me/account', 409],
  ['member', 'GET /kovra/wallet', 403],
  ['member', 'POST /computers', 403],
  ['member', 'DELETE /documents/doc_tone', 403],
  ['admin', 'GET /calendar/events/ce-dentist', 404],
  ['admin', 'DELETE /kovra/agents/yan/memories?path=people/lin/tone.md', 404],
]

test.each(refusals)('%s: %s is refused with %i, and nothing changes', async (who, request, status, ...[code, body]) => {
  const [method = '', path = ''] = request.split(' ')
  const before = [saved(), JSON.stringify(Object.values(server.app.db).map((table) => table.all().length))]
  const answer = await callers[who].request(method, path, body)
  expect([answer.status, (await answer.json()).code]).toEqual([status, code])
  expect([saved(), JSON.stringify(Object.values(server.app.db).map((table) => table.all().length))]).toEqual(before)
})
