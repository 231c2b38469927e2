import { useEffect, useEffectEvent, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { CredentialHandoff } from '@/core/api/inbox/credential-handoffs'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { handoffReplaces, handoffTitle, OPEN_HANDOFF_STATUSES } from '@/core/rules/inbox/credential-handoffs'
import type { Slots } from '@/core/slots'
import { refreshTodoBadges } from '@/core/stores/badges'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { IconLock } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { askConfirmation } from '@/ui/layers/prompts'
import { useRequest } from '@/ui/use-request'
import { CredentialHandoffForm, handoffErrorText } from './handoff-form'
import '../inbox.css'

export function HandoffCard({ card, onChanged, startOpen = false }: Slots['HandoffCard']) {
  const t = useTranslate()
  const formatDateTime = useDateTimeFormatter()
  const submission = useRequest((failure) => handoffErrorText(t, failure))
  const withdrawal = useRequest()
  const [filling, setFilling] = useState(false)
  const { id, status, resultSummary } = card
  const canFill = card.canFill && card.fill !== null
  const replaces = handoffReplaces(card)
  const error = submission.error ?? withdrawal.error

  function open() {
    setFilling(true)
    // It only tells the asker that someone is at it; the form works without.
    extendedApi.openHandoff(id).then(
      (answer) => onChanged(answer.card),
      () => {},
    )
  }

  const openUnasked = useEffectEvent(open)
  useEffect(() => {
    if (startOpen && canFill) openUnasked()
  }, [startOpen, canFill])

  function close(changed?: CredentialHandoff) {
    setFilling(false)
    onChanged(changed)
    refreshTodoBadges()
  }

  async function withdraw() {
    if (!(await askConfirmation({ message: t('handoff.withdrawConfirm'), destructive: true }))) return
    await withdrawal.run(() => extendedApi.withdrawHandoff(id))
    close()
  }

  if (!OPEN_HANDOFF_STATUSES.includes(status)) {
    const outcome = resultSummary ?? t(`handoff.status.${status}`)
    return (
      <>
        <p className="kv-request-line">{`${status === 'done' ? '🔒 ' : ''}${handoffTitle(t, card)} · ${outcome}`}</p>
        {error && <FieldError>{error}</FieldError>}
      </>
    )
  }

  return (
    <div className="kv-card kv-request-card">
      <b>
        <IconLock />
        {handoffTitle(t, card)}
      </b>
      <p className="kv-secondary">
        {canFill
          ? t(replaces ? 'handoff.hint.replace' : 'handoff.hint.enter', { asker: card.requestedBy.name })
          : t('handoff.waitingFor', { name: card.assignee.name || card.assignee.id })}
      </p>
      {resultSummary && !error && <InfoNote tone="warn">{resultSummary}</InfoNote>}
      <p className="kv-hint">{t('handoff.expires', { time: formatDateTime(card.expiresAt) })}</p>
      {canFill && filling && (
        <CredentialHandoffForm card={card} submission={submission} onDone={close} onCancel={() => setFilling(false)} />
      )}
      {error && <FieldError>{error}</FieldError>}
      {canFill && !filling && (
        <div className="kv-actions">
          <Button variant="primary" onClick={open}>
            {t(replaces ? 'handoff.fillReplace' : 'handoff.fill')}
          </Button>
        </div>
      )}
      {!canFill && card.canManage && (
        <div className="kv-actions">
          <Button busy={withdrawal.busy} onClick={withdraw}>
            {t('handoff.withdraw')}
          </Button>
        </div>
      )}
    </div>
  )
}
