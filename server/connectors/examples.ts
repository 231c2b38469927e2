import type { Iso } from '@/core/api/common'
import type { ConnectorDefinition, ConnectorTool, ToolRisk } from '@/core/api/platform/connections'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import { createConnection } from '../connections/connections'
import type { Account } from '../connections/records'
import { companies, employees } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { addDefinition } from './catalogue'
import { EXAMPLE_APP_PATH, EXAMPLE_TOOLS } from './example-app'
import { createTenant } from './platform-knowledge'
import { compileTools } from './remote-mcp'

const tools = (risk: ToolRisk, labels: Record<string, string>): ConnectorTool[] =>
  Object.entries(labels).map(([id, label]) => ({ id, label, risk, approval: risk === 'money' || undefined }))

const erp1: ConnectorDefinition = {
  id: 'erp',
  version: '1.0.0',
  name: '云仓 ERP',
  authScheme: 'json_login',
  credentialKinds: ['password'],
  config: [{ key: 'ledger', label: '账套', required: false }],
  tools: [
    ...tools('read', { order_list: '查订单', payment_list: '查到账', stock_get: '查库存', report_export: '导出日报' }),
    ...tools('write', { order_note: '给订单写备注', stock_adjust: '调整库存' }),
  ],
}

const erp2: ConnectorDefinition = {
  ...erp1,
  version: '1.1.0',
  tools: [
    ...erp1.tools.filter(({ id }) => id !== 'report_export'),
    ...tools('read', {
      refund_list: '查退款',
      invoice_list: '查发票',
      supplier_list: '查供应商',
      fee_list: '查手续费',
    }),
    ...tools('write', { order_hold: '暂停发货', purchase_draft: '起草采购单' }),
    ...tools('send', { statement_send: '发送对账单' }),
    ...tools('money', { refund_create: '发起退款' }),
  ],
}

const ofErp1 = {
  type: 'http',
  definition: { id: erp1.id, version: erp1.version, name: erp1.name, authScheme: erp1.authScheme },
  credentialKinds: erp1.credentialKinds,
} as const

const untested = (setAt: Iso): Account => ({
  credential: { kind: 'password', setAt, accepted: true },
  lastProbeAt: null,
  lastProbeResult: null,
})

function base(app: App): void {
  for (const definition of [erp1, erp2]) addDefinition(app, definition)
}

function history(app: App): void {
  const endpointUrl = app.url + EXAMPLE_APP_PATH
  // Each version lacks some of the tools that the app has today.
  for (const [version, status, createdAt] of [
    [1, 'deprecated', at('40d 15:00')],
    [2, 'active', at('11d 10:20')],
  ] as const) {
    const { tools, schemas } = compileTools(EXAMPLE_TOOLS.slice(0, 2 + version))
    addDefinition(app, {
      id: 'helpdesk',
      version: String(version),
      name: '售后工单',
      authScheme: 'none',
      tools,
      credentialKinds: [],
      config: [],
      remote: { endpointUrl, status, schemas, createdAt },
    })
  }

  const granted = ['order_list', 'payment_list', 'order_note', 'order_print']
  createConnection(app, {
    id: 'conn-erp',
    companyId: companies.songjian,
    name: '云仓',
    ...ofErp1,
    config: { baseUrl: 'https://erp.songjian.example' },
    credentialMode: 'per_agent',
    accounts: { [employees.bookkeeper.id]: untested(at('8d 16:00')) },
    bindings: [{ id: 'binding-erp', agentId: employees.bookkeeper.id, slot: 'erp', tools: granted, scope: {} }],
    createdAt: at('8d 15:00'),
  })
}

function crowd(app: App): void {
  const stopped = { credential: null, lastProbeAt: at('2d 17:40'), lastProbeResult: { ok: false, code: 'timeout' } }
  createTenant(app, companies.lab, { shared: stopped })
  createTenant(app, companies.lowOnCredits, { name: '早期知识库', managed: undefined })

  // Once each employee has an account of its own, the shared one is left over until it is handed to the second.
  const [first = '', second = ''] = employeesOf(app, companies.lab).map(({ id }) => id)
  createConnection(app, {
    companyId: companies.lab,
    name: '改为各用各号的 ERP',
    ...ofErp1,
    config: { baseUrl: 'https://erp.lab.example' },
    credentialMode: 'per_agent',
    shared: untested(at('20d 10:00')),
    accounts: { [first]: untested(at('6d 10:00')) },
    bindings: [first, second].map((agentId) => ({
      id: `binding-lab-${agentId}`,
      agentId,
      tools: ['order_list', 'payment_list'],
      scope: { mode: 'direct', alias: 'lab' },
    })),
  })
}

export const examples: Examples = { base, history, crowd }
