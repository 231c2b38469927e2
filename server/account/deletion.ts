import type { AccountDeletion } from '@/core/api/account/account'
import { eraseCompany } from '../company/companies'
import { depart } from '../company/roster'
import { companiesOf, membersOf } from '../http/membership'
import { conflict, invalid } from '../http/refusal'
import { type PersonCall, signedIn } from '../http/route'
import { newId } from '../ids'
import { countCodeRequest, mailCode, redeem } from './challenges'
import { endSessions } from './sessions'

const ownedCompanies = (call: PersonCall) => companiesOf(call, call.user.id).filter(({ role }) => role === 'owner')

/** The name stays, for what the person wrote to others. */
function deleteAccount(call: PersonCall): void {
  const { db, user } = call
  for (const { id, name } of ownedCompanies(call)) {
    if (membersOf(call, id).length > 1) throw conflict(`You own ${name}, where others still work. Delete it first`)
    eraseCompany(call, id, user.id)
  }
  for (const member of db.members.by('user', user.id)) if (!member.departedAt) depart(call, member)
  db.devices.remove(db.devices.by('user', user.id))
  db.memories.remove(db.memories.all().filter(({ userId }) => userId === user.id))
  db.users.update(user, { standing: 'deleted', email: '', avatar: null, preferences: {} })
  endSessions(call, db.sessions.by('user', user.id))
}

export const deletionRoutes = [
  signedIn('DELETE /me/account', deleteAccount),

  signedIn('GET /kovra/me/account-deletion', (call): AccountDeletion => {
    const id = call.user.deletionRequestId
    return { request: id ? { id } : null, ownedCompanies: ownedCompanies(call).map(({ name }) => ({ name })) }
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
    db.users.update(user, { deletionRequestId: user.deletionRequestId ?? newId('del-') })
  }),
]
