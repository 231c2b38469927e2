import type { CredentialKind } from '@/core/api/inbox/connections'
import type { App } from '../app'
import { companies, connections, handoffs } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { createConnection } from './connections'
import { addHandoff, askForCredential } from './handoffs'
import type { Account, Binding } from './records'

const tested = (kind: CredentialKind, when: Moment): Account => ({
  credential: { kind, setAt: at(when), accepted: true },
  lastProbeAt: at(when),
  lastProbeResult: { ok: true },
})

const bound = (system: string, ...agentIds: string[]): Binding[] =>
  agentIds.map((agentId) => ({ id: `binding-${system}-${agentId}`, agentId, tools: [], scope: { mode: 'direct' } }))

function base(app: App): void {
  const made = { companyId: companies.songjian, createdAt: at('30d 11:00') }
  const post = createConnection(app, {
    ...made,
    id: connections.shared,
    name: '快递月结',
    type: 'rest',
    config: { baseUrl: 'https://billing.post.example' },
    credentialKinds: ['password', 'api_key'],
    shared: tested('password', '5d 11:02'),
    bindings: bound('post', 'shi'),
  })
  const books = createConnection(app, {
    ...made,
    id: connections.perEmployee,
    name: '进销存',
    type: 'rest',
    config: { baseUrl: 'https://stock.songjian.example' },
    credentialKinds: ['password'],
    credentialMode: 'per_agent',
    accounts: { qing: tested('password', '21d 15:20') },
    bindings: bound('stock', 'qing', 'shi'),
  })
  createConnection(app, {
    ...made,
    id: connections.onComputer,
    name: '窑温记录',
    type: 'gitea',
    config: { host: 'https://git.kiln.example' },
    credentialKinds: ['private_key'],
    execution: 'computer',
    shared: tested('private_key', '19d 9:40'),
    bindings: bound('kiln', 'you'),
  })
  addHandoff(app, post, {
    id: 'handoff-post',
    agentId: null,
    requestedBy: 'lin',
    assigneeId: 'zhou',
    status: 'done',
    replaces: false,
    createdAt: at('5d 10:30'),
  })
  addHandoff(app, books, {
    id: handoffs.open,
    agentId: 'shi',
    requestedBy: 'zhou',
    assigneeId: 'lin',
    createdAt: at('5h'),
  })
}

function harbor(app: App): void {
  const books = createConnection(app, {
    id: connections.english,
    companyId: companies.harbor,
    name: 'Wholesale orders',
    type: 'rest',
    config: { baseUrl: 'https://orders.harborlane.example' },
    credentialKinds: ['password', 'api_key'],
    bindings: bound('orders', 'tally'),
    createdAt: at('12d 10:00'),
  })
  askForCredential(app, books, { agentId: null, requestedBy: 'tom', assigneeId: 'maya' })
}

export const examples: Examples = { base, harbor }
