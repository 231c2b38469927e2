import { expandOccurrences } from '@/core/rules/calendar/occurrences'
import type { App } from '../app'
import { companies, conversations, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import type { EventRecord } from './records'

type Example = Pick<EventRecord, 'id' | 'title' | 'startAt'> & Partial<EventRecord>

const blankEvent = {
  kind: 'personal',
  status: 'active',
  description: null,
  assigneeId: null,
  targetConversationId: null,
  agentPrompt: null,
  endAt: null,
  allDay: false,
  recurrence: null,
  reminderMinutesBefore: null,
  reminderChannel: null,
  isPrivate: false,
} as const

function lastThirtyFirst(): string {
  const day = new Date(at('1d 10:00'))
  while (day.getUTCDate() !== 31) day.setUTCDate(day.getUTCDate() - 1)
  return day.toISOString()
}

const task = (assigneeId: string, agentPrompt: string) => ({ kind: 'agent_task' as const, assigneeId, agentPrompt })

const songjianEvents = (): Example[] => [
  {
    id: 'ce-tasting',
    title: '试泡新到的龙井',
    startAt: at('-17m'),
    endAt: at('-47m'),
    reminderMinutesBefore: 15,
    reminderChannel: 'toast',
  },
  {
    id: 'ce-launch-check',
    title: '上新前检查',
    projectId: 'p-spring',
    description: '手机和电脑各过一遍十二个页面。',
    startAt: at('-1d 10:00'),
    endAt: at('-1d 11:00'),
    reminderMinutesBefore: 30,
    reminderChannel: 'both',
  },
  {
    id: 'ce-launch',
    title: '春茶器上架',
    projectId: 'p-spring',
    startAt: at('-6d 0:00'),
    endAt: at('-8d 23:59'),
    allDay: true,
  },
  {
    id: 'ce-weekly',
    title: '周会',
    startAt: at('21d 9:00'),
    endAt: at('21d 9:45'),
    recurrence: { freq: 'weekly', interval: 1 },
  },
  {
    id: 'ce-firing',
    title: '装窑',
    startAt: at('14d 14:00'),
    createdBy: 'gu',
    recurrence: { freq: 'weekly', interval: 1, byweekday: [2, 5] },
  },
  {
    id: 'ce-month-end',
    title: '月末对账',
    startAt: lastThirtyFirst(),
    recurrence: { freq: 'monthly', interval: 1 },
    ...task('qing', '核对本月三个渠道的订单与到账。'),
  },
  {
    id: 'ce-reviews',
    template: 'daily_brief',
    title: '汇总当天的评价',
    status: 'paused',
    startAt: at('10d 20:00'),
    recurrence: { freq: 'daily', interval: 1 },
    ...task('mei', '汇总今天的新评价。'),
  },
  {
    id: 'ce-presale-list',
    title: '导出老客名单',
    status: 'done',
    startAt: at('3d 10:00'),
    ...task('qing', '导出复购两次以上的客人。'),
  },
  {
    id: 'ce-market-stock',
    title: '市集库存盘点',
    startAt: at('5h'),
    failedAt: at('5h'),
    ...task('mo', '盘点市集剩下的货。'),
  },
  { id: 'ce-dentist', title: '看牙', startAt: at('-2d 16:30'), endAt: at('-2d 17:30'), isPrivate: true },
  {
    id: 'ce-orders',
    title: '昨日订单对账',
    startAt: at('12d 8:30'),
    endAt: at('12d 9:00'),
    recurrence: { freq: 'daily', interval: 1 },
    ...task('qing', '核对昨天的订单与到账，列出对不上的。'),
  },
  {
    id: 'ce-care-report',
    template: 'weekly_summary',
    title: '客服周报',
    startAt: at('11d 15:00'),
    endAt: at('11d 16:30'),
    recurrence: { freq: 'weekly', interval: 1 },
    targetConversationId: conversations.care,
    ...task('mei', '汇总本周的咨询和售后，标出需要人跟进的。'),
  },
  {
    id: 'ce-next-market',
    title: '下月市集备货',
    startAt: at('-4d 11:00'),
    ...task('mo', '按上次的销量列一份备货单。'),
  },
  { id: 'ce-kiln-watch', title: '三号窑守夜', createdBy: 'gu', startAt: at('1d 22:00'), endAt: at('0d 2:00') },
  { id: 'ce-pricing', title: '松烟急须定价', startAt: at('0d 10:30'), endAt: at('0d 11:30') },
  { id: 'ce-side-light', title: '急须补拍侧光', createdBy: 'shen', startAt: at('0d 13:00'), endAt: at('0d 14:00') },
  { id: 'ce-unloading', title: '开三号窑', createdBy: 'gu', startAt: at('0d 16:00'), endAt: at('0d 17:30') },
  { id: 'ce-courier', title: '快递上门取件', createdBy: 'he', startAt: at('0d 18:00') },
  { id: 'ce-visit', title: '包装厂来访', status: 'cancelled', startAt: at('-1d 15:00') },
]

const harborEvents = (): Example[] => [
  {
    id: 'ce-cupping',
    title: 'Cupping',
    startAt: at('-1d 9:30'),
    endAt: at('-1d 10:30'),
    recurrence: { freq: 'weekly', interval: 1 },
  },
  { id: 'ce-pier', title: 'Tasting at Pier Café', startAt: at('0d 14:00'), endAt: at('0d 15:30') },
  {
    id: 'ce-invoices',
    title: 'Chase open invoices',
    startAt: at('-2d 11:00'),
    recurrence: { freq: 'weekly', interval: 2 },
    ...task('tally', 'List the invoices that are more than two weeks late.'),
  },
]

function addEvents({ db }: App, companyId: string, createdBy: string, events: Example[]): void {
  // No task fires in the first hour: it would speak up in the middle of a test.
  const times = { createdAt: at('6d 9:00'), updatedAt: at('0m'), firedAt: at('-1h') }
  for (const example of events) {
    const event = db.events.put({ ...blankEvent, companyId, createdBy, ...times, ...example })
    if (event.kind !== 'agent_task') continue
    const [ran] = expandOccurrences([{ ...event, status: 'active' }], new Date(event.startAt), new Date()).slice(-1)
    if (ran)
      db.dispatches.put({
        id: `cd-${event.id}`,
        companyId,
        eventId: event.id,
        at: ran.occurrence.toISOString(),
        status: event.failedAt ? 'skipped' : 'dispatched',
      })
  }
}

export const examples: Examples = {
  base(app) {
    addEvents(app, companies.songjian, people.owner.id, songjianEvents())
    addEvents(app, companies.harbor, people.englishOwner.id, harborEvents())
  },
}
