import { type ReactNode, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WorkMethodCandidate } from '@/core/api/knowledge/work-methods'
import { errorMessage } from '@/core/errors'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { translateOr, useTranslate } from '@/core/i18n'
import { stripFrontMatter } from '@/core/rules/knowledge/front-matter'
import {
  canWithdrawWorkMethod,
  isNewWorkMethod,
  workMethodCardForm,
  workMethodCardTitle,
  workMethodErrorKey,
  workMethodReceiptText,
  workMethodStopAction,
} from '@/core/rules/knowledge/work-methods'
import { useUserId } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { errorCode } from '@/core/transport/api-error'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'
import { TextBox } from '../parts'
import { workMethodStatusLine } from '../texts'
import { SettledCard, useCardRecord } from './card-parts'
import { RuleCompare, WorkMethodSourceQuote, WorkMethodTextView } from './work-method-parts'

interface FormProps {
  candidate: WorkMethodCandidate
  busy: boolean
  act(request: () => Promise<unknown>): Promise<void>
  errorLine: ReactNode
}

export function WorkMethodCard({ versionId }: Slots['WorkMethodCard']) {
  const t = useTranslate()
  const { record: candidate, reload } = useCardRecord(
    'learned_skill.updated',
    versionId,
    async () => (await extendedApi.workMethodCandidate(versionId)).candidate,
  )
  const { busy, error, run } = useRequest((failure) =>
    translateOr(t, workMethodErrorKey(errorCode(failure)), t('wm.err.failed', { error: errorMessage(failure) })),
  )
  if (!candidate) return null
  const Form = { closed: Closed, receipt: Receipt, consent: Proposal, open: Proposal }[workMethodCardForm(candidate)]
  return (
    <Form
      candidate={candidate}
      busy={busy}
      act={(request) => run(request).then(reload)}
      errorLine={error && <FieldError>{error}</FieldError>}
    />
  )
}

function Closed({ candidate, errorLine }: FormProps) {
  const t = useTranslate()
  const statusLine = workMethodStatusLine(t, useDateTimeFormatter(), candidate)
  const title = workMethodCardTitle(t, candidate)
  const isActive = candidate.status === 'active'
  return (
    <>
      <SettledCard
        summary={
          <>
            {isActive ? <b>{title}</b> : title}
            {statusLine && ` · ${statusLine}`}
            {isActive && ' ✓'}
          </>
        }
      >
        <RuleCompare candidate={candidate} />
        <WorkMethodTextView candidate={candidate} />
      </SettledCard>
      {errorLine}
    </>
  )
}

function Receipt({ candidate, busy, act, errorLine }: FormProps) {
  const t = useTranslate()
  const userId = useUserId()
  const [isShown, setShown] = useState(false)
  const { title, agent, skillName, sourceMessage: source, previousRuleText } = candidate

  async function withdraw() {
    const message = t('wm.receipt.withdrawConfirm', { title })
    if (!(await askConfirmation({ message, confirmLabel: t('wm.receipt.withdraw'), destructive: true }))) return
    const stop = workMethodStopAction(candidate)
    await act(() =>
      stop.kind === 'rollback'
        ? extendedApi.rollbackWorkMethod(agent.id, skillName, stop.version)
        : extendedApi.disableWorkMethod(agent.id, skillName),
    )
  }

  return (
    <section className="kv-ask-card" data-tone="green" aria-label={title}>
      <div className="kv-ask-pair">
        {source && (
          <blockquote>
            <p>
              {source.authorId === userId
                ? t('wm.receipt.said', { text: source.body })
                : t('wm.receipt.saidBy', { name: source.authorName, text: source.body })}
            </p>
          </blockquote>
        )}
        <div>
          <p>{workMethodReceiptText(t, candidate)}</p>
          {candidate.changeKind === 'rule_replace' && previousRuleText && (
            <p className="kv-error">{t('wm.receipt.replacedOld', { text: previousRuleText })}</p>
          )}
        </div>
      </div>
      {isShown && <TextBox vh={50}>{stripFrontMatter(candidate.body ?? '')}</TextBox>}
      <footer>
        <Button size="small" aria-expanded={isShown} onClick={() => setShown(!isShown)}>
          {t(isShown ? 'wm.receipt.hide' : 'wm.receipt.view')}
        </Button>
        {canWithdrawWorkMethod(candidate) && (
          <>
            <Button size="small" variant="danger" disabled={busy} onClick={withdraw}>
              {t('wm.receipt.withdraw')}
            </Button>
            <span className="kv-hint">{t('wm.receipt.withdrawHint')}</span>
          </>
        )}
      </footer>
      {errorLine}
    </section>
  )
}

function Proposal({ candidate, busy, act, errorLine }: FormProps) {
  const t = useTranslate()
  const format = useDateTimeFormatter()
  const { id, title, can, description, changeNote, expiresAt } = candidate
  const name = candidate.agent.name ?? ''
  const asksConsent = candidate.status === 'waiting_consent'
  const statusLine = workMethodStatusLine(t, format, candidate)
  const into = t(isNewWorkMethod(candidate) ? 'wm.card.intoNew' : 'wm.card.into', { name, title })
  const button = (label: string, request: (id: string) => Promise<unknown>, variant?: 'primary') => (
    <Button size="small" variant={variant} disabled={busy} onClick={() => act(() => request(id))}>
      {label}
    </Button>
  )

  return (
    <section className="kv-ask-card" data-tone="blue" aria-label={title}>
      <header>
        <small>{t(asksConsent ? 'wm.consent.title' : 'wm.card.proposal', { name })}</small>
        <b>{workMethodCardTitle(t, candidate)}</b>
        <p className="kv-hint">{description ? `${into} — ${description}` : into}</p>
      </header>
      <RuleCompare candidate={candidate} />
      <WorkMethodTextView candidate={candidate} />
      <WorkMethodSourceQuote candidate={candidate} />
      {changeNote && <p className="kv-hint">{t('wm.card.note', { text: changeNote })}</p>}
      {asksConsent && <p className="kv-hint">{t('wm.consent.hint', { name })}</p>}
      <footer>
        {statusLine && <p className="kv-hint">{statusLine}</p>}
        {asksConsent && can.consent && button(t('wm.consent.accept'), extendedApi.acceptWorkMethodConsent, 'primary')}
        {asksConsent && can.consent && button(t('wm.consent.decline'), extendedApi.declineWorkMethodConsent)}
        {!asksConsent && can.confirm && button(t('wm.card.confirm'), extendedApi.confirmWorkMethod, 'primary')}
        {!asksConsent && can.dismiss && button(t('wm.card.dismiss'), extendedApi.dismissWorkMethod)}
      </footer>
      {!asksConsent && can.dismiss && <p className="kv-hint">{t('wm.card.dismissHint')}</p>}
      {expiresAt && <p className="kv-hint">{t('wm.card.expires', { when: format(expiresAt) })}</p>}
      {errorLine}
    </section>
  )
}
