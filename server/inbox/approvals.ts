import type { ApprovalKind, ApprovalStatus } from '@/core/api/inbox/approvals'
import type { App } from '../app'
import { audit } from '../company/audit'
import { Hook } from '../hooks'
import { newId } from '../ids'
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

/** Badges have no event of their own; they are counted again after this one. */
export function announceInbox({ hub }: App, companyId: string, members?: string[]): void {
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
  announceInbox(app, approval.companyId)
  return app.db.approvals.put(approval as ApprovalRecord)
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
