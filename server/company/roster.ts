import type { CompanyRole } from '@/core/api/account/account'
import type { App } from '../app'
import { pairId } from '../ids'
import { dropFromGroup } from '../messaging/groups'
import type { MemberRecord } from '../store/records'
import { now } from '../time'
import { membersOf } from './membership'
import { personOf } from './participants'

/** To everyone who is a member at this moment, so call it before a membership ends. */
export function announceMembership(app: App, companyId: string, kind: string, userId: string): void {
  const recipientUserIds = membersOf(app, companyId).map((member) => member.userId)
  app.hub.emit({ companyId }, { type: 'workspace.membership', kind, userId, recipientUserIds })
}

export function join(app: App, companyId: string, userId: string, role: CompanyRole): void {
  const id = pairId(companyId, userId)
  app.db.members.put({
    id,
    companyId,
    userId,
    role,
    title: null,
    joinedAt: now(),
    departedAt: null,
    usualStatus: 'avail',
  })
  const person = personOf(app, companyId, userId)
  if (person)
    app.hub.emit({ companyId }, { type: 'participants.added', participant: { ...person, statusUpdatedAt: now() } })
  announceMembership(app, companyId, 'added', userId)
}

export function depart(app: App, member: MemberRecord): void {
  const { companyId, userId } = member
  announceMembership(app, companyId, 'removed', userId)
  app.db.members.update(member, { departedAt: now() })
  for (const conversation of app.db.conversations.by('company', companyId)) {
    if (conversation.kind === 'group' && conversation.members.includes(userId)) dropFromGroup(app, conversation, userId)
  }
  app.hub.emit({ companyId }, { type: 'participants.roster_changed' })
}
