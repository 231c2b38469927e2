import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { Approval, ApprovalDecision } from '@/core/api/inbox/approvals'
import { failureText } from '@/core/format/failures'
import { type Translate, useTranslate } from '@/core/i18n'
import { budgetErrorKey } from '@/core/rules/billing/budgets'
import { capCredits, creditsExceed, isValidCredits } from '@/core/rules/billing/credits'
import { approvalErrorKey, TOOL_CALL_HINT_HOURS } from '@/core/rules/inbox/approvals'
import { refreshApprovalBadges } from '@/core/stores/badges'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { IconCheck } from '@/ui/icons'
import type { useNamedRequest } from '@/ui/use-request'

const MAX_NOTE_CHARS = 2000
const USE_DONE_KEYS = { approve: 'ap.done.useApprove', reject: 'ap.done.useReject' } as const

interface DecisionFormProps {
  approval: Approval
  /** The row's, since a refusal outlasts this form. */
  action: ReturnType<typeof useNamedRequest>
  onDeciding?(): void
  onDone(text: string): void
  /** After every attempt, also one that was refused. */
  onDecided(): void
}

export const decisionErrorText = (t: Translate, failure: unknown) =>
  failureText(t, failure, (code) => approvalErrorKey(code) ?? budgetErrorKey(code))

export function DecisionForm({ approval, action, onDeciding, onDone, onDecided }: DecisionFormProps) {
  const { id, kind, budget, requester } = approval
  const t = useTranslate()
  const suggested = capCredits(budget?.credits ?? '', budget?.grantCap)
  const [credits, setCredits] = useState(suggested.value)
  const [invalid, setInvalid] = useState(false)
  const [note, setNote] = useState('')
  const overCap = creditsExceed(credits, budget?.grantCap)
  const amounts = { cap: budget?.grantCap ?? '', proposed: budget?.credits ?? '' }
  const name = requester?.name ?? ''

  async function decide(decision: ApprovalDecision) {
    const granted = kind === 'budget' && decision === 'approve' ? credits.trim() : undefined
    if (granted !== undefined && !isValidCredits(granted)) return setInvalid(true)
    const request = () => extendedApi.decideApproval(id, decision, note.trim(), granted, 'page')
    onDeciding?.()
    if (await action.run(decision, request))
      onDone(kind === 'agent_use' ? t(USE_DONE_KEYS[decision], { name }) : t(`ap.done.${decision}`))
    onDecided()
    refreshApprovalBadges()
  }

  return (
    <div className="kv-inbox-form kv-decision">
      {kind === 'tool_call' && <p className="kv-hint">{t('ap.toolCallHint', { hours: TOOL_CALL_HINT_HOURS })}</p>}
      {kind === 'agent_use' && <p className="kv-hint">{t('ap.useRequestHint', { name })}</p>}
      {kind === 'budget' && (
        <FormField
          label={t('ap.budgetCredits')}
          hint={t('ap.budgetHint')}
          error={overCap ? t('ap.budgetOverCap', amounts) : invalid && t('bdg.form.invalidLimit')}
        >
          <Input
            inputMode="decimal"
            value={credits}
            onChange={({ target }) => {
              setCredits(target.value)
              setInvalid(false)
            }}
          />
        </FormField>
      )}
      {budget?.grantCap && !overCap && (
        <p className="kv-hint">{t(suggested.capped ? 'ap.budgetCapped' : 'ap.budgetCapHint', amounts)}</p>
      )}
      <TextArea
        rows={1}
        maxLength={MAX_NOTE_CHARS}
        aria-label={t('ap.notePlaceholder')}
        placeholder={t('ap.reasonPlaceholder')}
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
      <div className="kv-actions">
        <Button
          variant="primary"
          icon={<IconCheck />}
          busy={action.busy === 'approve'}
          disabled={overCap || action.busy === 'reject'}
          onClick={() => decide('approve')}
        >
          {t('ap.approve')}
        </Button>
        <Button busy={action.busy === 'reject'} disabled={action.busy === 'approve'} onClick={() => decide('reject')}>
          {t('ap.reject')}
        </Button>
      </div>
    </div>
  )
}
