import type { App } from '../app'
import { createInvitation, mailInvitation } from '../company/invitations'
import type { InvitationRecord } from '../company/records'
import { companies, invitees, people } from './handles'
import { at } from './moment'

/** One in every state. Their tokens are random, and stand only in the outbox. */
export function addInvitations(app: App): void {
  const invitations: [to: string, fields: Partial<InvitationRecord>][] = [
    [invitees.consumed, { acceptedBy: ['lu'], lastAcceptedAt: at('300d 9:00'), expiresAt: at('294d 9:00') }],
    [invitees.expired, { expiresAt: at('3d 10:00'), note: '暑期实习' }],
    [invitees.revoked, { revoked: true }],
    [invitees.pendingAdmin, { role: 'admin', note: '新来的财务负责人' }],
    [invitees.pending, { note: '欢迎来门店！' }],
    [
      invitees.link,
      {
        email: undefined,
        maxUses: 10,
        acceptedBy: ['gu', 'chen', 'shen'],
        lastAcceptedAt: at('120d 11:00'),
        note: '工作室同事',
      },
    ],
  ]
  for (const [to, fields] of invitations) {
    const base = { companyId: companies.songjian, inviterId: people.owner.id, email: to }
    const { invitation, url } = createInvitation(app, app.url, { ...base, ...fields })
    mailInvitation(app, invitation, to, url)
  }
}
