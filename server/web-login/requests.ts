import type { WebLoginOutcome } from '@/core/api/inbox/web-logins'
import { urlHost } from '@/core/rules/addresses'
import type { App } from '../app'
import { accessTo } from '../company/access'
import { flagsOf } from '../company/flags'
import { employeeOf, nameOf } from '../company/participants'
import type { MemberRecord } from '../company/records'
import type { TurnRecord } from '../employees/records'
import type { Script } from '../employees/script'
import type { Call } from '../http/route'
import { newId, pairId } from '../ids'
import { announceInbox } from '../inbox/approvals'
import type { TodoEntry } from '../inbox/todo'
import { inMemory } from '../memory'
import { openTo } from '../messaging/access'
import { postMessage, systemRow } from '../messaging/post'
import type { ConversationRecord } from '../messaging/records'
import { DAY, fromNow, hasPassed, now } from '../time'
import type { WebLoginRecord } from './records'
import { loginTextsOf } from './texts'

export interface OpenSession {
  userId: string
  end(outcome: WebLoginOutcome): void
}

/** By request. */
export const sessionsOf = inMemory(() => new Map<string, OpenSession>())

export const isWaiting = ({ status, expiresAt }: WebLoginRecord) => status === 'pending' && !hasPassed(expiresAt)

const waitingIn = ({ db }: App, companyId: string) => db.webLogins.by('company', companyId).filter(isWaiting)

const isInConversation = ({ db }: App, { userId }: MemberRecord, { conversationId }: WebLoginRecord) =>
  Boolean(db.conversations.get(conversationId)?.members.includes(userId))

export function desktopRightOf(app: App, member: MemberRecord, { agentId }: WebLoginRecord) {
  const employee = app.db.employees.get(agentId)
  const mode = employee && accessTo(app, member, employee).desktop?.mode
  return mode === 'admin' || mode === 'control' ? mode : 'none'
}

/** Those in its conversation and, once help was asked for, whoever may operate the employee's computer. */
export const mayHelp = (app: App, member: MemberRecord, login: WebLoginRecord) =>
  isInConversation(app, member, login) || (login.needsDesktop && desktopRightOf(app, member, login) !== 'none')

type LoginDraft = Pick<WebLoginRecord, 'agentId' | 'origin' | 'title' | 'reason'> & Partial<WebLoginRecord>

export const addLogin = (
  { db }: App,
  { id, companyId }: Pick<ConversationRecord, 'id' | 'companyId'>,
  draft: LoginDraft,
) =>
  db.webLogins.put({
    id: newId('login-'),
    companyId,
    conversationId: id,
    messageId: null,
    status: 'pending',
    outcome: null,
    needsDesktop: false,
    finishedBy: null,
    slider: false,
    createdAt: now(),
    expiresAt: fromNow(DAY),
    ...draft,
  })

const ofSameSite = (app: App, companyId: string, { agentId, origin }: LoginDraft) =>
  waitingIn(app, companyId).filter((each) => each.agentId === agentId && each.origin === origin)

/** The employee withdraws its earlier card for that site in the same conversation. */
export function askForLogin(app: App, conversation: ConversationRecord, draft: LoginDraft): WebLoginRecord {
  for (const earlier of ofSameSite(app, conversation.companyId, draft)) {
    if (earlier.conversationId === conversation.id) endLogin(app, earlier, 'withdrawn')
  }
  const login = addLogin(app, conversation, draft)
  const { id: requestId, agentId, origin, title, reason } = login
  const card = postMessage(
    app,
    conversation,
    systemRow(agentId, { kind: 'web_login', requestId, agentId, origin, title, reason }),
  )
  return app.db.webLogins.update(login, { messageId: card.id })
}

/** What each end is stored as, and what a session that is still open then is told. */
const ENDS = {
  done: [{ status: 'done' }, 'done'],
  cancelled: [{ status: 'cancelled' }, 'cancelled'],
  expired: [{ status: 'expired' }, 'timeout'],
  withdrawn: [{ status: 'cancelled', outcome: 'withdrawn' }, 'withdrawn'],
  superseded: [{ status: 'done', outcome: 'superseded' }, 'done'],
} as const

export function endLogin(app: App, login: WebLoginRecord, outcome: keyof typeof ENDS, by: string | null = null): void {
  const { id: requestId, companyId, agentId, origin } = login
  const [stored, told] = ENDS[outcome]
  app.db.webLogins.update(login, { ...stored, finishedBy: by })
  const session = sessionsOf(app).get(requestId)
  app.store.afterSave(() => session?.end(told))
  announceInbox(app, companyId)

  const conversation = openTo(app, login.conversationId, agentId)
  if (conversation) {
    postMessage(
      app,
      conversation,
      systemRow(agentId, { kind: 'web_login_done', requestId, agentId, origin, by, outcome }),
    )
    const { signedIn, declined } = loginTextsOf(app, companyId)
    if (by) postMessage(app, conversation, { authorId: agentId, body: outcome === 'done' ? signedIn : declined })
  }
  if (outcome === 'done') for (const other of ofSameSite(app, companyId, login)) endLogin(app, other, 'superseded')
}

/** Those that have run out, and those whose employee has left. */
export function endStaleLogins(app: App): void {
  for (const login of app.db.webLogins.all()) {
    if (login.status !== 'pending') continue
    if (!isWaiting(login)) endLogin(app, login, 'expired')
    else if (!employeeOf(app, login.companyId, login.agentId)) endLogin(app, login, 'withdrawn')
  }
}

export function loginScript(
  app: App,
  { companyId, conversationId, employeeId, prompt }: TurnRecord,
): Script | undefined {
  const { words, sliderWords, activity, site } = loginTextsOf(app, companyId)
  if (!words.test(prompt) || !flagsOf(app, companyId).kovra_web_login) return undefined
  function afterwards() {
    const conversation = openTo(app, conversationId, employeeId)
    if (conversation) askForLogin(app, conversation, { ...site, agentId: employeeId, slider: sliderWords.test(prompt) })
  }
  return { activity, afterwards }
}

export const loginTodos = (call: Call) =>
  waitingIn(call, call.company.id)
    .filter((login) => mayHelp(call, call.member, login))
    .map((login): TodoEntry => {
      const { id: requestId, agentId, conversationId, messageId } = login
      const needsDesktop = Number(login.needsDesktop && desktopRightOf(call, call.member, login) !== 'none')
      const member = Number(isInConversation(call, call.member, login))
      return {
        // A call for help is news, also to someone who has read the request.
        key: pairId('web-login', requestId, String(needsDesktop)),
        kind: 'web_login',
        title: urlHost(login.origin),
        detail: login.reason,
        createdAt: login.createdAt,
        agent: { id: agentId, name: nameOf(call, agentId) ?? '' },
        ref: { requestId, conversationId, messageId, member, needsDesktop },
      }
    })
