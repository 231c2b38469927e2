import type { WechatChat } from '@/core/api/channels/wechat'
import type { App } from '../app'
import { employeesOf } from '../company/participants'
import { platformEngine } from '../computers/platform-engine'
import { found } from '../http/refusal'
import { addComputers } from '../seed/computers'
import { companies, computers, employees } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import type { WechatReport } from './records'

const chats: WechatChat[] = [
  { ref: 'chat-7c1e90ab52d4', name: '松间陶作老客群', kind: 'group' },
  { ref: 'chat-19f3b6d0e877', name: '山岚茶社对接群', kind: 'group' },
  { ref: 'chat-a40c2e7719b5', name: '王芳', kind: 'contact' },
  { ref: 'chat-5d88f1c3a06e', name: '王芳', kind: 'contact' },
  { ref: 'chat-e2b7045f9c31', name: '快递小李', kind: 'contact' },
]

const addReport = ({ db }: App, companyId: string, id: string, report: Partial<WechatReport>) =>
  db.wechatReports.put({
    id,
    companyId,
    accountRef: null,
    running: true,
    compatible: true,
    missingPrograms: [],
    clientVersion: '4.1.2',
    toolVersion: '1.3.0',
    changedAt: at('3h'),
    chats,
    ...report,
  })

function addGrant({ db }: App, companyId: string, computerId: string, accountRef: string, agentId: string): void {
  const { config } = found(db.employees.get(agentId), 'Employee')
  db.employees.update(
    { id: agentId },
    { config: { ...config, computerId, tools: [...(config.tools ?? []), 'wechat'] } },
  )
  db.wechatInstances.put({
    id: `wechat-${computerId}`,
    companyId,
    computerId,
    accountRef,
    label: `${db.computers.get(computerId)?.name}的微信`,
    grants: [{ agentId, operations: ['query', 'send'], chatRefs: chats.slice(0, 2).map(({ ref }) => ref) }],
  })
}

function base(app: App): void {
  addReport(app, companies.songjian, computers.dedicated, { accountRef: 'songjian_care' })
  addGrant(app, companies.songjian, computers.dedicated, 'songjian_care', employees.care.id)
  addReport(app, companies.songjian, computers.vmGuest, { accountRef: 'songjian_shop' })
}

function crowd(app: App): void {
  const { id } = found(
    employeesOf(app, companies.lab).findLast(
      ({ config }) =>
        config.engine === platformEngine.id && app.db.computers.get(config.computerId)?.status === 'online',
    ),
    'Employee',
  )
  const mac = { os: 'darwin', placement: { role: 'dedicated' } } as const
  addComputers(app, companies.lab, [
    { ...mac, id: 'pc-lab-signed-out', name: '微信掉线的 Mac', placement: { role: 'dedicated', exclusiveAgentId: id } },
    { ...mac, id: 'pc-lab-stale', name: '久未上报的 Mac', offlineSince: at('6h') },
    { ...mac, id: 'pc-lab-bare', name: '没装微信的 Mac' },
  ])
  addReport(app, companies.lab, 'pc-lab-signed-out', {})
  addGrant(app, companies.lab, 'pc-lab-signed-out', 'lab_care', id)
  addReport(app, companies.lab, 'pc-lab-stale', { accountRef: 'lab_spare' })
}

export const examples: Examples = { base, crowd }
