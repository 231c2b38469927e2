import type { Approval, ApprovalCard, ApprovalStatus, WorkItemRef } from '../../api/inbox/approvals'
import type { Translate } from '../../i18n'
import type { Tone } from '../tone'
import { keyOfCode } from '../values'

export const APPROVALS_REFRESH_EVENTS = ['message.new', 'board.changed'] as const
export const APPROVAL_CARD_POLL_MS = 8000
export const TOOL_CALL_HINT_HOURS = 24

/** The server puts this line between a summary's readable part and the list of all fields. */
export const APPROVAL_DETAIL_SEPARATOR = '—— 以下为提交给系统的全部字段（与上方一致，点开可查） ——'
/** The first line of a hire request's summary, which its card shows as the title instead. */
export const HIRE_SUMMARY_PREFIX = '开一名数字员工'

export const APPROVAL_STATUS_TONES: Record<ApprovalStatus, Tone> = {
  pending: 'amber',
  approved: 'green',
  rejected: 'red',
  expired: 'gray',
  cancelled: 'gray',
}

const APPROVAL_ERRORS = ['approval_not_pending', 'approval_expired', 'approval_forbidden'] as const

export const approvalStatusKey = (status: ApprovalStatus) => `ap.status.${status}` as const
export const approvalErrorKey = (code: unknown) => keyOfCode('ap.err.', APPROVAL_ERRORS, code)
export const approvalKindKey = (kind: string) =>
  keyOfCode('ap.kind.', ['tool_call', 'budget', 'agent_use', 'agent_hire', 'agent_move'], kind) ?? 'ap.kind.manual'

export const approvalWorkItemLabel = (t: Translate, { hidden, title }: WorkItemRef) =>
  hidden ? t('ap.workItemHidden') : t('ap.workItem', { title })

export function splitApprovalSummary(summary: string): { plain: string; detail: string | null } {
  const separator = `\n${APPROVAL_DETAIL_SEPARATOR}\n`
  const at = summary.indexOf(separator)
  return at < 0
    ? { plain: summary, detail: null }
    : { plain: summary.slice(0, at), detail: summary.slice(at + separator.length) }
}

/** A line of a card, drawn as `t(line.key, line)`. */
const line = <const Key extends string>(key: Key, name = '') => ({ key, name })

export function hireApprovalCardStatus({ status, canDecide, usedAt, hired, decidedBy }: ApprovalCard) {
  if (status === 'pending') return canDecide ? null : line('ap.card.hire.adminOnly')
  if (status !== 'approved') return null
  if (!usedAt) return line('ap.card.hire.confirmed', decidedBy?.name)
  return hired ? line('ap.card.hire.done', hired.name) : line('ap.card.hire.doneNoName')
}

export function moveApprovalCardStatus({ status, canDecide, usedAt, decidedBy }: Approval) {
  if (status === 'pending') return canDecide ? null : line('ap.card.hire.adminOnly')
  if (status !== 'approved') return null
  return usedAt ? line('ap.card.move.done') : line('ap.card.move.confirmed', decidedBy?.name)
}

export const hireComputerLine = ({ computerChoice }: Approval) =>
  computerChoice?.computer
    ? line('ap.card.hire.computer', computerChoice.computer.name)
    : line('ap.card.hire.computerAuto')

export function moveApprovalLine({ computerChoice }: Approval) {
  const { agent, from, to } = computerChoice ?? {}
  return agent && from && to ? { name: agent.name, from: from.name, to: to.name } : null
}
