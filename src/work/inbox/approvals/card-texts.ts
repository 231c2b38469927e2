// What an approval's card in a chat says.
import type { Approval, ApprovalCard } from '@/core/api/inbox/approvals'
import type { Translate } from '@/core/i18n'
import { creditsExceed } from '@/core/rules/billing/credits'
import {
  HIRE_SUMMARY_PREFIX,
  hireApprovalCardStatus,
  hireComputerLine,
  moveApprovalCardStatus,
  moveApprovalLine,
  splitApprovalSummary,
} from '@/core/rules/inbox/approvals'

/** What moves along, what stays behind, and what doesn't change. */
function moveApprovalLines(t: Translate, { computerChoice }: Approval): string[] {
  const migrate = computerChoice?.migrate
  const rest = migrate ? (['migrates', 'leavesMigrate', 'keeps', 'holdNote'] as const) : (['leaves', 'keeps'] as const)
  const lines = rest.map((line) => t(`ap.card.move.${line}`))
  if (typeof migrate !== 'boolean') return lines
  return [t('ap.card.move.migrate', { answer: t(migrate ? 'ap.card.move.yes' : 'ap.card.move.no') }), ...lines]
}

/** Only a hire and a move have a title. */
export function approvalCardText(t: Translate, approval: Approval): { title: string | null; body: string } {
  const { plain } = splitApprovalSummary(approval.summary)
  const move = approval.kind === 'agent_move' && moveApprovalLine(approval)
  if (move) {
    const body = [`${move.from} → ${move.to}`, ...moveApprovalLines(t, approval)].join('\n')
    return { title: t('ap.card.move.title', move), body }
  }
  const { budget, canDecide } = approval
  // Confirming grants no more than that.
  if (canDecide && budget && creditsExceed(budget.credits, budget.grantCap))
    return { title: null, body: `${plain}\n${t('ap.budgetCapHint', { cap: budget.grantCap ?? '' })}` }
  if (approval.kind !== 'agent_hire') return { title: null, body: plain }
  const prefix = `${HIRE_SUMMARY_PREFIX}\n`
  const computer = hireComputerLine(approval)
  const body = plain.startsWith(prefix) ? `${plain.slice(prefix.length)}\n${t(computer.key, computer)}` : plain
  return { title: t('ap.card.hire.title'), body }
}

/** None while it is the viewer's turn. */
export function approvalCardStatus(t: Translate, card: ApprovalCard): string | null {
  const own =
    (card.kind === 'agent_hire' && hireApprovalCardStatus(card)) ||
    (card.kind === 'agent_move' && moveApprovalCardStatus(card))
  if (own) return t(own.key, own)
  const name = card.decidedBy?.name ?? ''
  switch (card.status) {
    case 'pending':
      if (card.canDecide) return null
      return card.askedBy ? t('ap.card.waitingFor', { name: card.askedBy.name }) : t('ap.card.waitingForDeciders')
    case 'approved':
      return t(card.usedAt ? 'ap.card.done' : 'ap.card.confirmed', { name })
    case 'rejected':
      return t('ap.card.rejected', { name }) + (card.decisionNote ? `：${card.decisionNote}` : '')
    default:
      return t(`ap.card.${card.status}`)
  }
}
