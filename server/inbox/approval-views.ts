import type { Approval, WorkItemRef } from '@/core/api/inbox/approvals'
import { unitsToCredits } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { personOf } from '../company/participants'
import { maySeeProject } from '../company/project-access'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { newestFirst } from '../time'
import { isPending, mayDecide } from './approvals'
import type { ApprovalOf, ApprovalRecord } from './records'

/** The most that the caller may add at once; owners and admins have no cap. */
export const grantCapOf = ({ db, member }: Call, { subject }: ApprovalOf<'budget'>) =>
  isManager(member) ? null : (db.budgets.get(subject.budgetId)?.limit ?? 0)

export function workItemRef(call: Call, id: string | null): WorkItemRef | null {
  const item = call.db.workItems.get(id)
  if (!item) return null
  const hidden = !maySeeProject(call, item.projectId)
  return { id: item.id, title: hidden ? '' : item.title, hidden }
}

function budgetOf(call: Call, approval: ApprovalRecord): Approval['budget'] {
  if (approval.kind !== 'budget') return null
  const cap = grantCapOf(call, approval)
  return { credits: unitsToCredits(approval.subject.credits), grantCap: cap === null ? null : unitsToCredits(cap) }
}

function computerChoiceOf({ db }: App, { kind, subject, agentId }: ApprovalRecord): Approval['computerChoice'] {
  const named = (record?: { id: string; name: string }) => record && { name: record.name || record.id }
  if (kind === 'agent_hire') return { computer: named(db.computers.get(subject.computerId)) }
  if (kind !== 'agent_move') return null
  const [from, to] = [subject.fromId, subject.toId].map((id) => named(db.computers.get(id)))
  return { agent: named(db.employees.get(agentId)), from, to, migrate: subject.migrate }
}

function connectionOf({ db }: App, { kind, subject }: ApprovalRecord): Approval['connection'] {
  const connection = kind === 'tool_call' && db.connections.get(subject.connectionId)
  return connection ? { name: connection.name } : null
}

export function toApproval(call: Call, approval: ApprovalRecord): Approval {
  const { id, kind, status, summary, adminOnly, decidedAt, decisionNote, usedAt, expiresAt, createdAt } = approval
  const person = (personId: string | null) => personOf(call, approval.companyId, personId) ?? null
  return {
    id,
    kind,
    status: status === 'pending' && !isPending(approval) ? 'expired' : status,
    summary,
    requester: person(approval.requesterId),
    agent: person(approval.agentId),
    workItem: workItemRef(call, approval.workItemId),
    budget: budgetOf(call, approval),
    connection: connectionOf(call, approval),
    computerChoice: computerChoiceOf(call, approval),
    canDecide: mayDecide(call, call.member, approval) && isPending(approval),
    adminOnly,
    decidedBy: person(approval.deciderId),
    decidedAt,
    decisionNote,
    usedAt,
    expiresAt,
    createdAt,
  }
}

/** The caller's own requests, and those that are theirs to decide. */
export function approvalsFor(call: Call): Approval[] {
  const visible = call.db.approvals
    .by('company', call.company.id)
    .filter((approval) => approval.requesterId === call.user.id || mayDecide(call, call.member, approval))
  return newestFirst(visible, ({ createdAt }) => createdAt).map((approval) => toApproval(call, approval))
}
