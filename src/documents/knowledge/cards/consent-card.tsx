import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { knowledgeConsentPage } from '@/core/navigation/pages'
import { knowledgeScopeLabel } from '@/core/rules/knowledge/knowledge'
import { dotted } from '@/core/rules/lists'
import type { Slots } from '@/core/slots'
import { refreshTodoBadges } from '@/core/stores/badges'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { KnowledgeText } from '../items/knowledge-text'
import { TextBox, useKnowledgeAction } from '../parts'
import { consentStatusText, knowledgeConsentOutcomeKey } from '../texts'
import { PageLink, Quoted, SettledCard, useCardRecord } from './card-parts'

export function KnowledgeConsentNotice({ text }: Slots['KnowledgeConsentNotice']) {
  const t = useTranslate()
  return (
    <p className="kv-note kv-notice">
      {text} <PageLink page={knowledgeConsentPage()}>{t('kn.consent.card.openPage')}</PageLink>
    </p>
  )
}

export function KnowledgeConsentCard({ itemId: id, fallbackText }: Slots['KnowledgeConsentCard']) {
  const t = useTranslate()
  const { record: consent, reload } = useCardRecord(
    'knowledge_consent.updated',
    id,
    async () => (await extendedApi.knowledgeConsentCard(id)).card,
  )
  const { busy, error, run } = useKnowledgeAction()
  const [declining, setDeclining] = useState(false)
  const [doneText, setDoneText] = useState<string | null>(null)
  if (!consent) return <KnowledgeConsentNotice text={fallbackText} />

  const { title, content, state, employee } = consent
  const head = dotted(
    t('kn.consent.card.label'),
    t(consent.revision ? 'kn.consent.card.revision' : 'kn.consent.card.new'),
  )
  const scope = t('kr.card.scope', { scope: knowledgeScopeLabel(t, consent.scope) })
  const text = (
    <TextBox>
      <KnowledgeText content={content} />
    </TextBox>
  )

  if (state !== 'pending') {
    return (
      <SettledCard
        summary={
          <>
            {head} <Quoted title={title} strong={state === 'given'} /> · {consentStatusText(t, consent)}
          </>
        }
      >
        {doneText && <p>{doneText}</p>}
        <p className="kv-hint">{scope}</p>
        {content && text}
      </SettledCard>
    )
  }

  async function answer(request: () => Promise<string>) {
    await run(() => request().then(setDoneText))
    reload()
    refreshTodoBadges()
  }

  async function accept() {
    const outcome = await extendedApi.acceptKnowledgeConsent(id, {})
    return t(knowledgeConsentOutcomeKey(outcome), { title: outcome.item?.title ?? title })
  }

  async function decline() {
    await extendedApi.declineKnowledgeConsent(id)
    setDeclining(false)
    return t('kn.consent.done.declined', { title })
  }

  return (
    <section className="kv-ask-card" data-tone="blue" aria-label={title}>
      <header>
        <small>{head}</small>
        <b>《{title}》</b>
        <p className="kv-hint">{dotted(scope, employee.name && t('kn.consent.from', { name: employee.name }))}</p>
      </header>
      {text}
      <p className="kv-hint">{t('kn.consent.card.hint')}</p>
      {declining ? (
        <footer>
          <FieldError>{t('kn.consent.declineConfirm')}</FieldError>
          <Button size="small" variant="danger" disabled={busy} onClick={() => answer(decline)}>
            {t('kn.consent.card.declineConfirm')}
          </Button>
          <Button size="small" autoFocus disabled={busy} onClick={() => setDeclining(false)}>
            {t('kn.consent.card.cancel')}
          </Button>
        </footer>
      ) : (
        <footer>
          <Button size="small" variant="primary" disabled={busy} onClick={() => answer(accept)}>
            {t('kn.consent.agree')}
          </Button>
          <Button size="small" disabled={busy} onClick={() => setDeclining(true)}>
            {t('kn.consent.decline')}
          </Button>
          <PageLink page={knowledgeConsentPage(id)}>{t('kn.consent.card.editInPage')}</PageLink>
        </footer>
      )}
      {error && <FieldError>{error}</FieldError>}
    </section>
  )
}
