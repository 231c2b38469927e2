import type { App } from '../../app'
import { pairId } from '../../ids'
import { askApproval } from '../../inbox/approvals'
import { approvals, companies } from '../handles'
import { at } from '../moment'

const companyId = companies.songjian

/** What waits for a decision, and what employees remember of the owner. */
export function addRequests(app: App): void {
  const { db } = app
  const asked = { companyId, subject: null, expiresAt: at('-5d 18:00') }
  askApproval(app, 'agent_use', {
    ...asked,
    id: approvals.access,
    requesterId: 'he',
    agentId: 'you',
    summary: '查退货是哪一窑的，想直接问阿釉。',
    createdAt: at('1d 15:00'),
  })
  askApproval(app, 'manual', {
    ...asked,
    id: approvals.purchase,
    requesterId: 'shi',
    agentId: 'shi',
    adminOnly: true,
    summary: '订购高白泥 800 公斤，共 6,016 元。',
    createdAt: at('2d 14:20'),
  })

  const memories = [
    ['yan', 'people/lin/tone.md', '林晓不喜欢“匠心”“臻品”这类词；文案先说手感和用法。', '2d 15:16', '阿砚'],
    ['qing', 'people/lin/reports.md', '给林晓的对账结果只列差异，并说明哪一笔需要她决定。', '1d 17:33', '青简'],
    ['mei', 'people/lin/gifts.md', '客人买来送人的订单出了问题，林晓倾向于补发时多送一件小物。', '33m', '客服与售后'],
  ] as const
  for (const [agentId, path, body, updated, conversationTitle] of memories) {
    db.memories.put({ id: pairId(agentId, path), companyId, userId: 'lin', agentId, path, body, updatedAt: at(updated), source: { conversationTitle } })
  }
  db.autonomy.put({ id: pairId('lin', 'mei'), companyId, userId: 'lin', agentId: 'mei', pulled: 3, led: 2, dissolved: 1, threshold: 0.6 })
}
