import { conversations as chats } from '../testing'
import { testRefusals } from '../testing/refusals'

const text = { body: 'hello' }

// biome-ignore format: one case a line
testRefusals([
  ['admin', 'GET /peek/agent-chats', 403, 'owner_only'],
  ['stranger', `GET /conversations/${chats.launch}/messages`, 404],
  ['stranger', 'POST /conversations/direct', 400, undefined, { otherId: 'zhou' }],
  ['owner', `GET /conversations/${chats.englishGroup}/messages`, 404],
  ['admin', `GET /conversations/${chats.withSteward}/messages`, 404],
  ['admin', `POST /conversations/${chats.withSteward}/messages`, 404, undefined, text],
  ['admin', `POST /conversations/${chats.withSteward}/typing`, 404],
  ['member', 'POST /messages/m-guji/reactions', 404, undefined, { emoji: '👍' }],
  ['owner', `POST /conversations/${chats.care}/messages`, 400, undefined, { ...text, quotedMessageId: 'm-shipping' }],
  ['owner', `POST /conversations/${chats.care}/messages`, 400, undefined, { body: ' \u200B' }],
  ['owner', `POST /conversations/${chats.archived}/messages`, 409, 'conversation_archived', text],
  ['owner', `POST /conversations/${chats.archived}/members`, 409, 'conversation_archived', { id: 'zhou' }],
  ['owner', `POST /conversations/${chats.ofArchivedProject}/messages`, 409, 'project_archived', text],
  ['owner', `POST /kovra/groups/${chats.ofArchivedProject}/archive`, 409, 'project_archived', { archive: true }],
  ['owner', 'POST /conversations', 409, 'project_archived', { title: 'Late', projectId: 'p-gifts' }],
  ['owner', `POST /conversations/${chats.withAdmin}/members`, 400, undefined, { id: 'he' }],
  ['member', `POST /conversations/${chats.memberWithGated}/messages`, 403, 'org_scope_denied', text],
  ['member', 'POST /polls', 403, 'org_scope_denied', { conversationId: chats.memberWithGated, question: 'Now?', mode: 'single', options: ['Yes', 'No'] }],
  ['member', `POST /conversations/${chats.everyone}/messages`, 403, 'org_scope_denied', { body: '@shi hello' }],
  ['member', `POST /conversations/${chats.care}/members`, 403, 'org_scope_denied', { id: 'shi' }],
  ['member', 'POST /conversations', 403, 'org_scope_denied', { title: 'Clay', members: ['shi'] }],
  ['member', 'POST /email/send', 403, 'org_scope_denied', { ...text, subject: 'Clay', to: ['shi'] }],
  ['admin', `GET /peek/agent-chats/${chats.privatePair}/messages`, 403, 'owner_only'],
  ['owner', `GET /peek/agent-chats/${chats.memberWithGated}/messages`, 404],
  ['owner', `POST /conversations/${chats.privatePair}/messages`, 404, undefined, text],
  ['member', `POST /kovra/groups/${chats.care}/kick`, 403, 'not_group_manager', { participantId: 'zhou' }],
  ['owner', `POST /kovra/groups/${chats.care}/kick`, 409, 'not_a_member', { participantId: 'gu' }],
  ['owner', `POST /kovra/groups/${chats.care}/owner`, 400, 'owner_must_be_member', { userId: 'mei' }],
  ['owner', `POST /conversations/${chats.care}/leave`, 409, 'owner_must_transfer'],
])
