import type { WebLoginRequest } from '@/core/api/inbox/web-logins'
import { urlHost } from '@/core/rules/addresses'
import { requireFlag } from '../company/flags'
import { membersOf } from '../http/membership'
import { conflict, found } from '../http/refusal'
import { type Call, inCompany, recordOf } from '../http/route'
import { announceInbox } from '../inbox/approvals'
import { push } from '../messaging/push'
import type { WebLoginRecord } from './records'
import { desktopRightOf, isWaiting, mayHelp, sessionsOf } from './requests'
import { browserOf, loginSocket } from './session'

function visibleLogin(call: Call): WebLoginRecord {
  const login = recordOf(call, call.db.webLogins, 'Request')
  return found(mayHelp(call, call.member, login) && login, 'Request')
}

const storedStatusOf = (login: WebLoginRecord) =>
  login.status === 'pending' && !isWaiting(login) ? 'expired' : login.status

function waitingLogin(call: Call): WebLoginRecord {
  const login = visibleLogin(call)
  requireFlag(call, login.companyId, 'kovra_web_login', 'web_login_disabled')
  if (storedStatusOf(login) === 'expired') throw conflict('This card has expired', 'expired')
  if (!isWaiting(login)) throw conflict('This card has finished', 'finished')
  return login
}

function answerWith(call: Call, record: WebLoginRecord): { login: WebLoginRequest } {
  const { id, outcome, needsDesktop, finishedBy, agentId } = record
  const openedBy = sessionsOf(call).get(id)?.userId ?? null
  return {
    login: {
      status: openedBy ? 'active' : storedStatusOf(record),
      outcome,
      needsDesktop,
      canOpen: isWaiting(record) && (openedBy === null || openedBy === call.user.id),
      openedBy,
      finishedBy,
      desktop: desktopRightOf(call, call.member, record),
      computerId: call.db.employees.get(agentId)?.config.computerId ?? null,
      agentId,
    },
  }
}

function pushToHelpers(call: Call, login: WebLoginRecord): void {
  const { companyId, origin, reason } = login
  const helpers = membersOf(call, companyId).flatMap((member) =>
    desktopRightOf(call, member, login) === 'none' ? [] : member.userId,
  )
  push(call, companyId, helpers, { subject: urlHost(origin), text: reason, data: { kind: 'web_login_help' } })
}

export const loginRoutes = [
  inCompany('GET /kovra/web-logins/:id', (call) => answerWith(call, visibleLogin(call))),

  inCompany('POST /kovra/web-logins/:id/ask-desktop', (call) => {
    const login = waitingLogin(call)
    if (!login.needsDesktop) pushToHelpers(call, login)
    announceInbox(call, login.companyId)
    return answerWith(call, call.db.webLogins.update(login, { needsDesktop: true }))
  }),

  inCompany('POST /kovra/web-logins/:id/session', (call): { path: string } => {
    const login = waitingLogin(call)
    if (!answerWith(call, login).login.canOpen) throw conflict('Someone else is signing in', 'busy')
    if (!browserOf(call, login)) throw conflict('The employee’s computer cannot be reached', 'no_computer')
    return { path: `${loginSocket.path}?ticket=${call.tickets.issue(loginSocket, call.session, login.id)}` }
  }),
]
