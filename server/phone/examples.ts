import type { PhoneGrant } from '@/core/api/channels/phone'
import { PHONE_COMMITMENT_VERSION } from '@/core/rules/phone/labels'
import type { App } from '../app'
import { charge } from '../billing/ledger'
import { metered } from '../billing/prices'
import { found } from '../http/refusal'
import { companies, computers, employees } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { SECOND } from '../time'
import { addNumber } from './numbers'
import { settingsOf } from './overview'
import type { BoardRecord, PhoneCallRow } from './records'

const companyId = companies.songjian
const agentId = employees.care.id

const addBoard = ({ db }: App, id: string, report: Partial<BoardRecord> = {}) =>
  db.phoneBoards.put({
    id: `board-${id}`,
    companyId,
    computerId: computers.dedicated,
    hardwareModel: 'esp32_a1s',
    compatible: true,
    hfpConnected: true,
    usbConnected: true,
    phone: { id, os: 'android', version: '16' },
    ...report,
  })

const usual: PhoneGrant = {
  agentId,
  callEnabled: true,
  numberScope: 'allowlist',
  approvalMode: 'per_call',
  maxCallSeconds: 300,
  ringSeconds: 30,
  dailyCallLimit: null,
  dailyMinuteLimit: null,
  monthlyMinuteCap: null,
  summary: 'inherit',
  memory: 'inherit',
  callingHours: null,
}

// biome-ignore format: one a line
const devices: [id: string, label: string, last4: string, grant: Partial<PhoneGrant> | null, report?: Partial<BoardRecord>][] = [
  ['care', '客服一号机', '6021', { monthlyMinuteCap: 600, useEnabled: true, useApps: ['com.songjian.shop'] }, { phone: { id: 'care', os: 'ios', version: '27.1' } }],
  ['follow-up', '回访专线', '3388', { approvalMode: 'allowlist_auto' }],
  ['returns', '售后备用机', '7745', { numberScope: 'any' }, { hardwareModel: 'rev_a' }],
  ['shop', '门店手机', '1190', { callEnabled: false }, { phone: { id: 'borrowed', os: 'android', version: '15' } }],
  ['studio', '影棚手机', '5502', null, { computerId: computers.offline }],
]

// biome-ignore format: one a line
const calls: [when: Moment, device: string, number: string, callee: string | undefined, purpose: string, call: Partial<PhoneCallRow>][] = [
  ['2m', 'follow-up', '139****2046', '吴女士', '回访春茶器的使用情况', { state: 'connected', billingState: 'reserved', reservedSeconds: 300 }],
  ['2h', 'returns', '137****8813', undefined, '确认退货的取件时间', { state: 'unknown', endReason: 'fault:phone_link_lost', billingState: 'unmeasured' }],
  ['5h', 'care', '138****5170', '山岚茶社 · 郑老板', '核对四十只主人杯的交期', { outcome: 'completed', endReason: 'model_end_call', billedSeconds: 184 }],
  ['1d 15:10', 'care', '135****9902', undefined, '通知补发的快递单号', { state: 'blocked', blockCode: 'number_opted_out', billingState: 'none' }],
  ['1d 10:40', 'follow-up', '139****2046', '吴女士', '回访春茶器的使用情况', { outcome: 'not_connected' }],
  ['2d 11:05', 'care', '0798****316', '高岭瓷土行', '询问瓷土到货日期', { outcome: 'completed', endReason: 'remote_hangup', billingRule: 'too_short' }],
]

function base(app: App): void {
  const { db } = app
  db.phoneSettings.put({
    ...settingsOf(app, companyId),
    commitment: { version: PHONE_COMMITMENT_VERSION, at: at('40d 10:12') },
  })
  for (const [id, label, lineLast4, grant, report] of devices) {
    db.phoneDevices.put({
      id: `phone-${id}`,
      companyId,
      boardId: addBoard(app, id, report).id,
      phoneId: id,
      label,
      lineLast4,
      carrier: '中国移动',
      grant: grant && { ...usual, ...grant },
      driver: 'auto',
      clipboardClear: false,
    })
  }
  addBoard(app, 'new')
  addBoard(app, 'unpaired', { phone: null, hfpConnected: false, hardwareModel: 'waveshare_wrover_n16r8' })

  for (const [index, [when, device, number, calleeLabel, purpose, call]] of calls.entries()) {
    const use = call.billedSeconds
      ? charge(app, {
          companyId,
          employeeId: agentId,
          at: at(when),
          ...metered('phone_call', call.billedSeconds * SECOND),
        })
      : undefined
    db.phoneCalls.put({
      id: `phone-call-${index}`,
      companyId,
      requestedAt: at(when),
      number,
      calleeLabel,
      purpose,
      agentId,
      deviceId: `phone-${device}`,
      deviceLabel: db.phoneDevices.get(`phone-${device}`)?.label,
      state: 'ended',
      billingState: use ? 'settled' : 'free',
      billedSeconds: 0,
      reservedSeconds: 0,
      usageId: use?.id,
      ...call,
    })
  }
  addNumber(app, companyId, '13800005170', { list: 'allow', label: '山岚茶社 · 郑老板' })
  addNumber(app, companyId, '13900002046', { list: 'allow', label: '吴女士' })
  addNumber(app, companyId, '07980000316', { list: 'allow', label: '高岭瓷土行' })
  addNumber(app, companyId, '13500009902', { list: 'opt_out', source: 'callee' })
}

/** Nothing is set up, but a board is plugged in. */
function harbor(app: App): void {
  const employee = found(app.db.employees.get(employees.english.id), 'Employee')
  const { config } = employee
  app.db.employees.update(employee, { config: { ...config, tools: [...(config.tools ?? []), 'phone'] } })
  addBoard(app, 'harbor', { companyId: companies.harbor, computerId: found(config.computerId, 'Computer') })
}

export const examples: Examples = { base, harbor }
