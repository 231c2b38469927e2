import type { CredentialHandoff } from '@/core/api/inbox/credential-handoffs'
import { OPEN_HANDOFF_STATUSES } from '@/core/rules/inbox/credential-handoffs'
import type { App } from '../app'
import { namedParticipant } from '../company/participants'
import type { MemberRecord } from '../company/records'
import type { EmployeeRecord } from '../employees/records'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { newId, pairId } from '../ids'
import { announceInbox } from '../inbox/approvals'
import type { TodoEntry } from '../inbox/todo'
import { directChat, findDirectChat, postMessage, systemRow } from '../messaging/post'
import { DAY, fromNow, hasPassed, now } from '../time'
import { accountOf, dropAccount } from './connections'
import { handoffResultOf, handoffTextsFor, handoffTextsOf, handoffTitleOf } from './credential-handoff-texts'
import type { ConnectionRecord, CredentialRequestRecord } from './records'

const awaitsEnd = ({ status }: CredentialRequestRecord) => OPEN_HANDOFF_STATUSES.includes(status)

export const isOpen = (request: CredentialRequestRecord) => awaitsEnd(request) && !hasPassed(request.expiresAt)
export const hasExpired = (request: CredentialRequestRecord) =>
  request.status === 'expired' || (awaitsEnd(request) && !isOpen(request))

export const openHandoffsOf = ({ db }: App, companyId: string) =>
  db.credentialRequests.by('company', companyId).filter(isOpen)

type HandoffDraft = Pick<CredentialRequestRecord, 'agentId' | 'assigneeId' | 'requestedBy'> &
  Partial<CredentialRequestRecord>

/** Stores the request, and tells nobody. */
export const addHandoff = ({ db }: App, connection: ConnectionRecord, draft: HandoffDraft) =>
  db.credentialRequests.put({
    id: newId('handoff-'),
    companyId: connection.companyId,
    connectionId: connection.id,
    status: 'pending',
    replaces: accountOf(connection, draft.agentId).credential !== null,
    rejections: 0,
    createdAt: now(),
    expiresAt: fromNow(3 * DAY),
    ...draft,
  })

/** Its card goes to the private chat of the two. An account has one open request, so an earlier one is withdrawn. */
export function askForCredential(app: App, connection: ConnectionRecord, draft: HandoffDraft): CredentialRequestRecord {
  withdrawHandoffs(app, connection, draft.agentId)
  const request = addHandoff(app, connection, draft)
  const { id: handoffRequestId, companyId, requestedBy, assigneeId } = request
  const body = handoffTextsOf(app, companyId).ask
  postMessage(app, directChat(app, companyId, requestedBy, assigneeId), {
    authorId: requestedBy,
    body,
    handoffRequestId,
  })
  return request
}

export function endHandoff(
  app: App,
  request: CredentialRequestRecord,
  status: Exclude<CredentialRequestRecord['status'], 'pending' | 'in_progress'>,
  result?: CredentialRequestRecord['result'],
): CredentialRequestRecord {
  const { companyId, requestedBy, assigneeId } = request
  const ended = app.db.credentialRequests.update(request, { status, result })
  const texts = handoffTextsOf(app, companyId)
  const text = `${handoffTitleOf(app, texts, ended)} · ${handoffResultOf(texts, ended) ?? texts.ended[status]}`
  const chat = findDirectChat(app, companyId, requestedBy, assigneeId)
  const authorId = status === 'withdrawn' || status === 'expired' ? requestedBy : assigneeId
  if (chat) postMessage(app, chat, systemRow(authorId, { kind: 'notice', noticeKind: 'handoff_status', text }))
  announceInbox(app, companyId)
  return ended
}

/** Those of one account, or of all accounts on the connection. */
export function withdrawHandoffs(app: App, connection: ConnectionRecord, agentId?: string | null): void {
  for (const request of openHandoffsOf(app, connection.companyId)) {
    const isMeant = request.connectionId === connection.id && (agentId === undefined || request.agentId === agentId)
    if (isMeant) endHandoff(app, request, 'withdrawn')
  }
}

export function withdrawHandoffsTo(app: App, { companyId, userId }: MemberRecord): void {
  for (const request of openHandoffsOf(app, companyId)) {
    if (request.assigneeId === userId) endHandoff(app, request, 'withdrawn')
  }
}

/** For an employee that leaves. Where it is bound, it finds its place again should it come back. */
export function endAccounts(app: App, { companyId, id }: EmployeeRecord): void {
  for (const connection of app.db.connections.by('company', companyId)) dropAccount(app, connection, id)
  for (const request of openHandoffsOf(app, companyId)) {
    if ([request.agentId, request.requestedBy].includes(id)) endHandoff(app, request, 'withdrawn')
  }
}

export function expireHandoffs(app: App): void {
  for (const request of app.db.credentialRequests.all()) {
    if (awaitsEnd(request) && !isOpen(request)) endHandoff(app, request, 'expired')
  }
}

export function toHandoffCard(call: Call, request: CredentialRequestRecord): CredentialHandoff {
  const { id, agentId, assigneeId, replaces, expiresAt } = request
  const connection = call.db.connections.get(request.connectionId)
  const canFill = isOpen(request) && assigneeId === call.user.id
  return {
    id,
    status: hasExpired(request) ? 'expired' : request.status,
    canFill,
    canManage: isOpen(request) && (isManager(call.member) || request.requestedBy === call.user.id),
    replaces,
    fill: canFill ? { replaces, credentialKinds: connection?.credentialKinds ?? [] } : null,
    requestedBy: namedParticipant(call, request.requestedBy),
    assignee: namedParticipant(call, assigneeId),
    agent: agentId ? namedParticipant(call, agentId) : null,
    connectionName: connection?.name ?? '',
    resultSummary: handoffResultOf(handoffTextsFor(call), request) ?? null,
    expiresAt,
  }
}

export function handoffTodos(call: Call) {
  const texts = handoffTextsFor(call)
  return openHandoffsOf(call, call.company.id)
    .filter(({ assigneeId }) => assigneeId === call.user.id)
    .map(
      (request): TodoEntry => ({
        key: pairId('handoff', request.id),
        kind: 'handoff',
        title: handoffTitleOf(call, texts, request),
        detail: handoffResultOf(texts, request),
        createdAt: request.createdAt,
        agent: request.agentId ? namedParticipant(call, request.agentId) : null,
        ref: { handoffRequestId: request.id },
      }),
    )
}
