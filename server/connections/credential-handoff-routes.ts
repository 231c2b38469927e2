import type { Named } from '@/core/api/common'
import type { CredentialHandoff, HandoffRequest } from '@/core/api/inbox/credential-handoffs'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { employeeOf, namedParticipant } from '../company/participants'
import { isManager, memberOf, membersOf } from '../http/membership'
import { conflict, forbidden, found, invalid, Refusal } from '../http/refusal'
import { asManager, type Call, inCompany, recordOf } from '../http/route'
import { inMemory } from '../memory'
import { SECOND } from '../time'
import { probed, readCredential, setAccount } from './connections'
import { handoffResultOf, handoffTextsFor, MAX_REJECTIONS } from './credential-handoff-texts'
import { askForCredential, endHandoff, hasExpired, isOpen, openHandoffsOf, toHandoffCard } from './credential-handoffs'
import type { Account, CredentialRequestRecord } from './records'

type CardAnswer = { card: CredentialHandoff }

const TEST_MS = 1.5 * SECOND

const underTest = inMemory(() => new Set<string>())

function visibleRequest(call: Call): CredentialRequestRecord {
  const request = recordOf(call, call.db.credentialRequests, 'Request')
  const concerned = isManager(call.member) || [request.assigneeId, request.requestedBy].includes(call.user.id)
  return found(concerned && request, 'Request')
}

function openRequest(call: Call): CredentialRequestRecord {
  const request = visibleRequest(call)
  if (hasExpired(request)) throw conflict('This request has expired', 'handoff_expired')
  if (!isOpen(request)) throw conflict('This request is closed', 'handoff_closed')
  return request
}

function requestToFill(call: Call): CredentialRequestRecord {
  const request = openRequest(call)
  if (request.assigneeId !== call.user.id) throw forbidden('Someone else was asked', 'not_assignee')
  return request
}

const connectionOf = (call: Call, id: string) => recordOf(call, call.db.connections, 'Connection', id)

function ask(call: Call, connectionId: string, agentId: string | null): void {
  requireFlag(call, call.company.id, 'kovra_handoff_requests')
  const connection = connectionOf(call, connectionId)
  if (connection.disabled) throw conflict('The connection is switched off', 'connection_disabled')
  if (agentId) found(employeeOf(call, call.company.id, agentId), 'Employee')
  if (Boolean(agentId) !== (connection.credentialMode === 'per_agent')) throw invalid('It has no such account')
  const assigneeId = call.body.text('assigneeId')
  if (!memberOf(call, call.company.id, assigneeId)) throw invalid('That is no member', 'assignee_not_member')
  askForCredential(call, connection, { agentId, assigneeId, requestedBy: call.user.id })
}

function save(
  call: Call,
  request: CredentialRequestRecord,
  account: Account,
  result: CredentialRequestRecord['result'],
): CardAnswer {
  const { id: requestId, companyId, connectionId, agentId } = request
  setAccount(call, connectionOf(call, connectionId), agentId, account)
  const detail = { agentId, requestId, kind: account.credential?.kind }
  audit(call, { kind: 'connection_credential_set', companyId, objectId: connectionId, detail, forCompany: true })
  return { card: toHandoffCard(call, endHandoff(call, request, 'done', result)) }
}

/** A rejection is given, not thrown, because throwing would undo the write that counts it. */
function settleTest(call: Call, account: Account): CardAnswer | Refusal {
  const request = requestToFill(call)
  const texts = handoffTextsFor(call)
  if (account.lastProbeResult?.ok) return save(call, request, account, 'passed')
  const rejections = request.rejections + 1
  if (rejections >= MAX_REJECTIONS) {
    endHandoff(call, request, 'failed', 'tooManyAttempts')
    return conflict(texts.tooManyAttempts, 'too_many_attempts')
  }
  call.db.credentialRequests.update(request, { rejections, result: 'rejected' })
  return invalid(texts.rejected(MAX_REJECTIONS - rejections), 'credential_rejected')
}

export const handoffRoutes = [
  asManager('GET /kovra/handoff', (call): { requests: HandoffRequest[] } => ({
    requests: openHandoffsOf(call, call.company.id).map((request) => ({
      id: request.id,
      connectionId: request.connectionId,
      agent: request.agentId ? { id: request.agentId } : null,
      status: request.status === 'pending' ? 'pending' : 'in_progress',
      replaces: request.replaces,
      assignee: namedParticipant(call, request.assigneeId),
      resultSummary: handoffResultOf(handoffTextsFor(call), request) ?? null,
    })),
  })),

  asManager('GET /kovra/handoff/assignees', (call): { assignees: Named[] } => ({
    assignees: membersOf(call, call.company.id)
      .filter(({ userId }) => userId !== call.user.id)
      .map(({ userId }) => namedParticipant(call, userId)),
  })),

  asManager('POST /kovra/handoff', (call) =>
    ask(call, call.body.text('connectionId'), call.body.optionalText('agentId')),
  ),

  asManager('POST /kovra/handoff/:id/reassign', (call) => {
    const { connectionId, agentId } = openRequest(call)
    ask(call, connectionId, agentId)
  }),

  inCompany('POST /kovra/handoff/:id/withdraw', (call) => {
    const request = openRequest(call)
    if (!toHandoffCard(call, request).canManage) throw forbidden('Only whoever asked, or an admin, can withdraw it')
    endHandoff(call, request, 'withdrawn')
  }),

  inCompany('GET /kovra/handoff/:id', (call): CardAnswer => ({ card: toHandoffCard(call, visibleRequest(call)) })),

  inCompany('POST /kovra/handoff/:id/open', (call): CardAnswer => {
    const opened = call.db.credentialRequests.update(requestToFill(call), { status: 'in_progress' })
    return { card: toHandoffCard(call, opened) }
  }),

  inCompany.waiting('POST /kovra/handoff/:id/submit', async (call): Promise<CardAnswer> => {
    const request = requestToFill(call)
    if (underTest(call).has(request.id)) throw conflict('It is being tested already', 'submit_in_progress')
    const connection = connectionOf(call, request.connectionId)
    const account = readCredential(call, connection, call.body.object('credential'))
    if (connection.execution === 'computer') {
      if (!call.body.flag('saveUnverified', false))
        throw conflict('It can be tested only once saved', 'save_before_test')
      return call.store.write(() => save(call, request, account, 'savedUnverified'))
    }
    underTest(call).add(request.id)
    await call.timers.wait(TEST_MS * call.settings.pace)
    underTest(call).delete(request.id)
    const result = call.store.write(() => settleTest(call, probed(account)))
    if (result instanceof Refusal) throw result
    return result
  }),
]
