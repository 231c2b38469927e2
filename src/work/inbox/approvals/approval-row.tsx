import { type ReactNode, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { Approval, ApprovalDecision } from '@/core/api/inbox/approvals'
import { failureText } from '@/core/format/failures'
import { formatRelativeTimeAhead } from '@/core/format/relative-time'
import { useRelativeTime } from '@/core/format/use-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import type { NavPage } from '@/core/navigation/pages'
import { budgetErrorKey } from '@/core/rules/billing/budgets'
import {
  APPROVAL_STATUS_TONES,
  approvalErrorKey,
  approvalKindKey,
  approvalStatusKey,
  approvalWorkItemLabel,
  hireComputerLine,
} from '@/core/rules/inbox/approvals'
import { refreshApprovalBadges } from '@/core/stores/badges'
import { isDefinitiveFailure } from '@/core/transport/api-error'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { FieldError } from '@/ui/forms/form-field'
import { IconArrowRight } from '@/ui/icons'
import { keepFocusWithin } from '@/ui/layers/focus'
import { useNamedRequest, useSaid } from '@/ui/use-request'
import { ApprovalSummary } from './approval-summary'
import { DecisionForm } from './decision-form'

interface ApprovalRowProps {
  approval: Approval
  onDeciding?(): void
  /** After every attempt, also one that was refused. */
  onDecided(): void
  showWorkItem?: boolean
}

const USE_DONE_KEYS = { approve: 'ap.done.useApprove', reject: 'ap.done.useReject' } as const
const NEVER_PART_OF_WORK = ['agent_use', 'agent_hire', 'agent_move']

export function ApprovalRow({ approval, onDeciding, onDecided, showWorkItem = true }: ApprovalRowProps) {
  const t = useTranslate()
  const { kind, status, agent, connection, canDecide, adminOnly } = approval
  const [isRefused, setRefused] = useState(false)
  const action = useNamedRequest((failure) => {
    setRefused(isDefinitiveFailure(failure))
    return failureText(t, failure, (code) => approvalErrorKey(code) ?? budgetErrorKey(code))
  })
  const [done, setDone] = useState<string | null>(null)
  useSaid(done, 'neutral')
  const computer = kind === 'agent_hire' && hireComputerLine(approval)

  async function decide(decision: ApprovalDecision, note: string, credits?: string) {
    const request = () => extendedApi.decideApproval(approval.id, decision, note, credits, 'page')
    const doneKey = kind === 'agent_use' ? USE_DONE_KEYS[decision] : (`ap.done.${decision}` as const)
    onDeciding?.()
    if (await action.run(decision, request)) setDone(t(doneKey, { name: approval.requester?.name ?? '' }))
    onDecided()
    refreshApprovalBadges()
  }

  return (
    <article ref={keepFocusWithin} tabIndex={-1} className="kv-inbox-row">
      <Head approval={approval} />
      <ApprovalSummary summary={approval.summary} />
      <div className="kv-inbox-meta">
        {computer && <span>{t(computer.key, computer)}</span>}
        {showWorkItem && !NEVER_PART_OF_WORK.includes(kind) && <WorkLine workItem={approval.workItem} />}
        {connection && <span>{t('ap.connection', { name: connection.name })}</span>}
      </div>
      {status !== 'pending' && <Decided approval={approval} />}
      {status === 'approved' && kind === 'agent_use' && agent && (
        <div className="kv-inbox-meta">
          <PageLink page={{ name: 'employee', agentId: agent.id }}>{t('ap.manageUse')}</PageLink>
        </div>
      )}
      {status === 'pending' && canDecide && !done && (
        <DecisionForm approval={approval} busy={action.busy} onDecide={decide} />
      )}
      {status === 'pending' && !canDecide && (
        <p className="kv-hint">{t(adminOnly ? 'ap.cannotDecideAdmin' : 'ap.cannotDecide')}</p>
      )}
      {done && (
        <p role="status" className="kv-text-green">
          {done}
        </p>
      )}
      {/* After a lost answer the outcome says it all. */}
      {action.error && (isRefused || status === 'pending') && <FieldError>{action.error}</FieldError>}
    </article>
  )
}

function Head({ approval }: { approval: Approval }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const ago = useRelativeTime()
  const { kind, status, requester, agent } = approval
  const asker = kind === 'agent_use' ? requester : agent
  return (
    <div className="kv-inbox-meta">
      <Badge tone={APPROVAL_STATUS_TONES[status]} dot>
        {t(approvalStatusKey(status))}
      </Badge>
      <Badge tone="gray">{t(approvalKindKey(kind))}</Badge>
      {approval.usedAt && <Badge tone="gray">{t('ap.used')}</Badge>}
      {approval.adminOnly && <Badge tone="red">{t('ap.adminOnly')}</Badge>}
      {asker && (
        <span className="kv-inbox-who">
          <PersonMiniAvatar person={asker} size={20} />
          {kind === 'agent_use'
            ? t('ap.useRequest', { name: asker.name, agent: agent?.name ?? '' })
            : t('ap.requestedBy', { name: asker.name })}
        </span>
      )}
      <span>
        {t('ap.requestedAt', { when: ago(approval.createdAt) })}
        {status === 'pending' &&
          ` · ${t('ap.expiresAt', { when: formatRelativeTimeAhead(approval.expiresAt, Date.now(), t, locale) })}`}
      </span>
    </div>
  )
}

function WorkLine({ workItem }: Pick<Approval, 'workItem'>) {
  const t = useTranslate()
  if (!workItem) return <span>{t('ap.noWorkItem')}</span>
  const label = approvalWorkItemLabel(t, workItem)
  if (workItem.hidden) return <span>{label}</span>
  return <PageLink page={{ name: 'workItem', workItemId: workItem.id }}>{label}</PageLink>
}

function Decided({ approval: { decidedAt, decidedBy, decisionNote } }: { approval: Approval }) {
  const t = useTranslate()
  const when = useRelativeTime()(decidedAt ?? '')
  if (!decidedAt && !decisionNote) return null
  return (
    <div className="kv-inbox-meta">
      <span>{decidedBy ? t('ap.decided', { name: decidedBy.name, when }) : t('ap.decidedBySystem', { when })}</span>
      {decisionNote && <span className="kv-secondary">{t('ap.note', { note: decisionNote })}</span>}
    </div>
  )
}

const PageLink = ({ page, children }: { page: NavPage; children: ReactNode }) => (
  <button type="button" className="kv-inbox-link" onClick={() => useKovraNav.getState().go(page)}>
    {children}
    <IconArrowRight />
  </button>
)
