import type { AccountDeletion } from '@/core/api/account/account'
import type { App } from '../app'
import { audit } from '../company/audit'
import { eraseCompany } from '../company/companies'
import { depart } from '../company/roster'
import { companiesOf, membersOf } from '../http/membership'
import { invalid, refused } from '../http/refusal'
import { signedIn } from '../http/route'
import { now } from '../time'
import { countCodeRequest, mailCode, redeem } from './challenges'
import type { UserRecord } from './records'
import { endSessions } from './sessions'

export const ownedCompanies = (app: App, user: UserRecord) =>
  companiesOf(app, user.id).filter(({ role }) => role === 'owner')

/** The name stays, for what the person wrote to others. */
export function deleteAccount(call: App, user: UserRecord): void {
  const { db } = call
  for (const { id, name } of ownedCompanies(call, user)) {
    if (membersOf(call, id).length > 1) throw refused('owns_company', [name])
    eraseCompany(call, id, user.id)
  }
  for (const member of db.members.by('user', user.id)) if (!member.departedAt) depart(call, member)
  db.devices.remove(db.devices.by('user', user.id))
  db.memories.remove(db.memories.all().filter(({ about, privateOf }) => about === user.id || privateOf === user.id))
  db.users.update(user, { standing: 'deleted', deletedAt: now(), email: '', avatar: null, preferences: {} })
  endSessions(call, db.sessions.by('user', user.id))
}

export const deletionRoutes = [
  signedIn('DELETE /me/account', (call) => deleteAccount(call, call.user)),

  signedIn('GET /kovra/me/account-deletion', (call): AccountDeletion => {
    const id = call.user.deletionRequestId
    return {
      request: id ? { id } : null,
      ownedCompanies: ownedCompanies(call, call.user).map(({ name }) => ({ name })),
    }
  }),

  signedIn('POST /kovra/me/account-deletion/code', (call) => {
    countCodeRequest(call, 'deletion_code', call.user.email)
    mailCode(call, 'deletion_code', call.user.email, call.body.optionalText('locale'))
  }),

  signedIn('POST /kovra/me/account-deletion', (call) => {
    const { db, body, user } = call
    body.oneOf('confirmed', [true])
    if (!redeem(call, 'deletion_code', user.email, body.text('code')))
      throw invalid('That code is wrong or has expired', 'verification_invalid')
    if (user.deletionRequestId) return
    // The number of the request is that of its entry in the audit log.
    const { id } = audit(call, { kind: 'account_deletion_requested', companyId: null, objectId: user.id })
    db.users.update(user, { deletionRequestId: id })
  }),
]
