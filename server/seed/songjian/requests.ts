import type { App } from '../../app'
import { pairId } from '../../ids'
import { askApproval } from '../../inbox/approvals'
import { approvals, companies } from '../handles'
import { at } from '../moment'

const companyId = companies.songjian

/** What waits for a decision. */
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

  db.autonomy.put({ id: pairId('lin', 'mei'), companyId, userId: 'lin', agentId: 'mei', pulled: 3, led: 2, dissolved: 1, threshold: 0.6 })
}
