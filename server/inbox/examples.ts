import { APPROVAL_DETAIL_SEPARATOR } from '@/core/rules/inbox/approvals'
import type { App } from '../app'
import { directChat } from '../messaging/post'
import { companies } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at, type Moment } from '../seed/moment'
import { postApprovalCard } from './approval-cards'
import { askApproval } from './approvals'
import type { ApprovalRecord } from './records'

type Ended = [
  agentId: string,
  summary: string,
  asked: Moment,
  ended: Moment,
  ApprovalRecord['status'],
  deciderId?: string,
  note?: string,
]

function addEnded(app: App, companyId: string, rows: Ended[]): void {
  for (const [agentId, summary, asked, ended, status, deciderId = null, decisionNote = null] of rows) {
    const request = { companyId, subject: null, summary, requesterId: agentId, agentId, createdAt: at(asked) }
    const end = {
      status,
      deciderId,
      decisionNote,
      decidedAt: at(ended),
      usedAt: status === 'approved' ? at(ended) : null,
    }
    app.db.approvals.update(askApproval(app, 'manual', request), end)
  }
}

function history(app: App): void {
  addEnded(app, companies.songjian, [
    ['mei', '给 14 位预售客人各发一张 30 元的延期补偿券。', '9d 10:12', '9d 10:40', 'approved', 'zhou'],
    [
      'yan',
      '把秋季新品的标题统一改成“限量首发”。',
      '12d 16:05',
      '12d 17:20',
      'rejected',
      'lin',
      '我们不做限量，还是写器型和釉色。',
    ],
    ['qing', '核销 9 月一笔 46 元的运费差额。', '24d 9:30', '17d 9:30', 'expired'],
    ['shi', '订购礼盒内衬 500 套。', '26d 14:00', '26d 15:10', 'cancelled'],
  ])
}

function harbor(app: App): void {
  const companyId = companies.harbor
  addEnded(app, companyId, [
    ['juniper', 'Send the spring menu to the printer (250 copies).', '4d 11:20', '4d 11:45', 'approved', 'maya'],
    [
      'tally',
      'Write off $212 owed by Dockside Deli.',
      '6d 15:00',
      '6d 16:30',
      'rejected',
      'tom',
      'Let me call them first.',
    ],
  ])
  const summary = [
    'Pay invoice 1187 from Green Bean Importers, $3,420.00\nIt matches the delivery of six bags of Huila.',
    APPROVAL_DETAIL_SEPARATOR,
    'payee: Green Bean Importers\ninvoice: 1187\namount: 3420.00 USD\nfrom: Operating account',
  ].join('\n')
  const request = { companyId, subject: { connectionId: null }, summary, requesterId: 'tally', agentId: 'tally' }
  const approval = askApproval(app, 'tool_call', { ...request, adminOnly: true })
  const card = { authorId: 'tally', body: 'This invoice is due on Friday. May I pay it?' }
  postApprovalCard(app, approval, directChat(app, companyId, 'maya', 'tally'), card)
}

export const examples: Examples = { harbor, history }
