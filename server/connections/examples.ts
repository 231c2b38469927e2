import type { CredentialKind } from '@/core/api/inbox/connections'
import type { App } from '../app'
import { companies, connections, handoffs } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { createConnection, probed } from './connections'
import { addHandoff, askForCredential } from './credential-handoffs'
import type { Account, Binding, ConnectionRecord } from './records'

const tested = (kind: CredentialKind, when: Moment): Account => ({
  credential: { kind, setAt: at(when), accepted: true },
  lastProbeAt: at(when),
  lastProbeResult: { ok: true },
})

const REST = ['http_get', 'http_post']
const GIT = ['repo_read', 'issue_list', 'issue_create']

const bound = (alias: string, tools: string[], ...agentIds: string[]): Binding[] =>
  agentIds.map((agentId) => ({
    id: `binding-${alias}-${agentId}`,
    agentId,
    tools,
    scope: { mode: 'direct', alias, repos: tools === GIT ? [`studio/${alias}`] : undefined },
  }))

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
    bindings: bound('post', REST, 'shi'),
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
    bindings: bound('stock', REST, 'qing', 'shi'),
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
    bindings: bound('kiln', GIT, 'you'),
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
    bindings: bound('orders', REST, 'tally'),
    createdAt: at('12d 10:00'),
  })
  askForCredential(app, books, { agentId: null, requestedBy: 'tom', assigneeId: 'maya' })
}

function history(app: App): void {
  createConnection(app, {
    id: 'conn-site',
    companyId: companies.songjian,
    name: '官网代码库',
    type: 'gitea',
    config: { host: 'https://git.songjian.example' },
    credentialKinds: ['api_key'],
    bindings: bound('site', GIT, 'yan'),
    createdAt: at('9d 14:00'),
  })
}

function crowd(app: App): void {
  const token = tested('api_key', '6d 10:00')
  const refused = probed({ ...token, credential: { kind: 'api_key', setAt: at('1d 9:00'), accepted: false } })
  const everyone: Binding[] = [{ id: 'binding-lab-all', agentId: null, tools: [], scope: {} }]
  const systems: [name: string, host: string, more: Partial<ConnectionRecord>][] = [
    ['令牌过期的仓库', 'https://expired.lab.example', { shared: refused, bindings: everyone }],
    ['内网仓库', 'http://10.0.8.12:3000', {}],
    ['停用的仓库', 'https://old.lab.example', { shared: token, disabled: true }],
  ]
  for (const [name, host, more] of systems) {
    createConnection(app, {
      companyId: companies.lab,
      name,
      type: 'gitea',
      config: { host },
      credentialKinds: ['api_key'],
      ...more,
    })
  }
}

export const examples: Examples = { base, harbor, history, crowd }
