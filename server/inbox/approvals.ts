import type { ApprovalKind, ApprovalStatus } from '@/core/api/inbox/approvals'
import { splitApprovalSummary } from '@/core/rules/inbox/approvals'
import type { App } from '../app'
import { audit } from '../company/audit'
import { headsDepartment } from '../company/departments'
import { inLanguageOf } from '../company/language'
import { nameOf } from '../company/participants'
import type { MemberRecord } from '../company/records'
import { Hook } from '../hooks'
import { isManager, membersOf } from '../http/membership'
import { found } from '../http/refusal'
import { newId } from '../ids'
import { push } from '../messaging/push'
import { cut } from '../messaging/views'
import type { Audience } from '../realtime/hub'
import { DAY, fromNow, hasPassed, now } from '../time'
import type { ApprovalOf, ApprovalRecord } from './records'

/** Runs in the write that ends an approval, however it ends: approved, rejected, expired or cancelled. */
export const onApprovalEnded = new Hook<(app: App, approval: ApprovalRecord) => void>()

const isOfKind = <Kind extends ApprovalKind>(
  approval: ApprovalRecord,
  kind: Kind,
): approval is ApprovalRecord & ApprovalOf<Kind> => approval.kind === kind

/** For a feature's `hooks`. An effect that throws refuses the decision. */
export const approvalEffect = <Kind extends ApprovalKind>(
  kind: Kind,
  effect: (app: App, approval: ApprovalOf<Kind>) => void,
) =>
  onApprovalEnded.with((app, approval) => {
    if (isOfKind(approval, kind)) effect(app, approval)
  })

export const isPending = ({ status, expiresAt }: ApprovalRecord) => status === 'pending' && !hasPassed(expiresAt)

export const pendingApprovals = <Kind extends ApprovalKind>({ db }: App, companyId: string, kind: Kind) =>
  db.approvals
    .by('company', companyId)
    .filter(isPending)
    .filter((approval) => isOfKind(approval, kind))

/** A department's budget is its own head's to raise, not that of the head below whose employee ran into it. */
export function departmentOf({ db }: App, approval: ApprovalRecord) {
  const budget = approval.kind === 'budget' ? db.budgets.get(approval.subject.budgetId) : undefined
  return budget?.scopeType === 'department' ? budget.scopeId : db.employees.get(approval.agentId)?.departmentId
}

export const mayDecide = (app: App, member: MemberRecord, approval: ApprovalRecord) =>
  isManager(member) || (!approval.adminOnly && headsDepartment(app, member, departmentOf(app, approval)))

/** What the person asks for, which their own words may leave out. */
export const accessLine = (app: App, companyId: string, person = '', employee = '') =>
  inLanguageOf(app, companyId, `${person} asks to use ${employee}`, `${person} 申请使用 ${employee}`)

export const decidersOf = (app: App, approval: ApprovalRecord) =>
  membersOf(app, approval.companyId).flatMap((member) => (mayDecide(app, member, approval) ? member.userId : []))

function pushToDeciders(app: App, approval: ApprovalRecord): void {
  const { companyId, requesterId, agentId, kind, summary } = approval
  const text =
    kind === 'agent_use'
      ? accessLine(app, companyId, nameOf(app, requesterId), nameOf(app, agentId))
      : splitApprovalSummary(summary).plain
  const { name: subject } = found(app.db.companies.get(companyId), 'Company')
  push(app, companyId, decidersOf(app, approval), { subject, text: cut(text, 140), data: { kind: 'todo' } })
}

/** Badges have no event of their own; they are counted again after this one. */
export function announceInbox({ hub }: App, companyId: string, members: Audience['members'] = 'everyone'): void {
  hub.emit({ companyId, members }, { type: 'board.changed', kind: 'approval.changed', boardId: '' })
}

type Request<Kind extends ApprovalKind> = Pick<ApprovalOf<Kind>, 'companyId' | 'subject' | 'summary' | 'requesterId'> &
  Partial<Pick<ApprovalRecord, 'id' | 'agentId' | 'workItemId' | 'messageId' | 'adminOnly' | 'createdAt' | 'expiresAt'>>

/** Owners and admins decide it, and the heads over its employee unless it is `adminOnly`. */
export function askApproval<Kind extends ApprovalKind>(app: App, kind: Kind, request: Request<Kind>): ApprovalRecord {
  const approval: ApprovalOf<Kind> = {
    id: newId('approval-'),
    kind,
    status: 'pending',
    agentId: null,
    workItemId: null,
    messageId: null,
    adminOnly: false,
    createdAt: now(),
    expiresAt: fromNow(7 * DAY),
    deciderId: null,
    decidedAt: null,
    decisionNote: null,
    usedAt: null,
    ...request,
  }
  const asked = app.db.approvals.put(approval as ApprovalRecord)
  announceInbox(app, asked.companyId)
  pushToDeciders(app, asked)
  return asked
}

export function endApproval(
  app: App,
  approval: ApprovalRecord,
  status: Exclude<ApprovalStatus, 'pending'>,
  decision?: Pick<ApprovalRecord, 'deciderId' | 'decisionNote'>,
): void {
  const { id: objectId, companyId } = approval
  audit(app, { kind: `approval_${status}`, companyId, objectId, actorId: decision?.deciderId ?? null })
  onApprovalEnded.run(app, app.db.approvals.update(approval, { status, decidedAt: now(), ...decision }))
  announceInbox(app, approval.companyId)
}

/** Or the work that waits for one would wait for ever. */
export function expireApprovals(app: App): void {
  for (const approval of app.db.approvals.all()) {
    if (approval.status === 'pending' && !isPending(approval)) endApproval(app, approval, 'expired')
  }
}
