import { useState } from 'react'
import type { Approval, ApprovalDecision } from '@/core/api/inbox/approvals'
import { useTranslate } from '@/core/i18n'
import { capCredits, creditsExceed, isValidCredits } from '@/core/rules/billing/credits'
import { TOOL_CALL_HINT_HOURS } from '@/core/rules/inbox/approvals'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { IconCheck } from '@/ui/icons'

const MAX_NOTE_CHARS = 2000

interface DecisionFormProps {
  approval: Approval
  /** The decision that is on its way. */
  busy: string | null
  /** `credits` are those of a budget that is approved. */
  onDecide(decision: ApprovalDecision, note: string, credits?: string): void
}

export function DecisionForm({ approval: { kind, budget, requester }, busy, onDecide }: DecisionFormProps) {
  const t = useTranslate()
  const suggested = capCredits(budget?.credits ?? '', budget?.grantCap)
  const [credits, setCredits] = useState(suggested.value)
  const [invalid, setInvalid] = useState(false)
  const [note, setNote] = useState('')
  const overCap = creditsExceed(credits, budget?.grantCap)
  const amounts = { cap: budget?.grantCap ?? '', proposed: budget?.credits ?? '' }

  function decide(decision: ApprovalDecision) {
    const granted = kind === 'budget' && decision === 'approve' ? credits.trim() : undefined
    if (granted !== undefined && !isValidCredits(granted)) return setInvalid(true)
    onDecide(decision, note.trim(), granted)
  }

  return (
    <div className="kv-inbox-form kv-decision">
      {kind === 'tool_call' && <p className="kv-hint">{t('ap.toolCallHint', { hours: TOOL_CALL_HINT_HOURS })}</p>}
      {kind === 'agent_use' && <p className="kv-hint">{t('ap.useRequestHint', { name: requester?.name ?? '' })}</p>}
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
          busy={busy === 'approve'}
          disabled={overCap || busy === 'reject'}
          onClick={() => decide('approve')}
        >
          {t('ap.approve')}
        </Button>
        <Button busy={busy === 'reject'} disabled={busy === 'approve'} onClick={() => decide('reject')}>
          {t('ap.reject')}
        </Button>
      </div>
    </div>
  )
}
