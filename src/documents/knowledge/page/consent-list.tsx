import { useState } from 'react'
import type { Rows } from '@/core/api/common'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeConsent } from '@/core/api/knowledge/knowledge-cards'
import { useTranslate } from '@/core/i18n'
import type { Resource } from '@/core/resource'
import { knowledgeEditPatch } from '@/core/rules/knowledge/knowledge'
import { refreshTodoBadges } from '@/core/stores/badges'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FormField } from '@/ui/forms/form-field'
import { Input, TextArea } from '@/ui/forms/input'
import { IconLock } from '@/ui/icons'
import { askConfirmation } from '@/ui/layers/prompts'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { describeKnowledgeError, MAX_CONTENT_LENGTH, type Notice, NoticeLine, ScopeBadge } from '../parts'
import { knowledgeConsentOutcomeKey } from '../texts'

export function KnowledgeConsentList({
  consents: { data, error, reload },
}: {
  consents: Resource<Rows<KnowledgeConsent>>
}) {
  const t = useTranslate()
  const [notice, setNotice] = useState<Notice | null>(null)
  if (!data) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={3} />

  function answered(notice: Notice) {
    setNotice(notice)
    refreshTodoBadges()
    return reload()
  }

  return (
    <div ref={ignoreLatePresses} className="kv-knowledge-list">
      <NoticeLine notice={notice} />
      <p className="kv-hint">{t('kn.consent.hint')}</p>
      {data.rows.length === 0 && <EmptyState icon={<IconLock />}>{t('kn.consent.empty')}</EmptyState>}
      {data.rows.map((consent) => (
        <KnowledgeConsentItem key={consent.id} consent={consent} onAnswered={answered} />
      ))}
    </div>
  )
}

function KnowledgeConsentItem({
  consent,
  onAnswered,
}: {
  consent: KnowledgeConsent
  onAnswered(notice: Notice): Promise<void>
}) {
  const t = useTranslate()
  const { busy, run } = useRequest()
  const [title, setTitle] = useState(consent.title)
  const [content, setContent] = useState(consent.content)
  const patch = knowledgeEditPatch(consent, { title, content })
  const isEdited = Object.keys(patch).length > 0
  // A wiped field is no part of the patch: agreeing would publish the very text that was wiped.
  const mayAgree = !busy && title.trim() !== '' && content.trim() !== ''
  const isTitleFixed = consent.titleEditable === false

  const answer = (request: () => Promise<Notice>) =>
    run(() => request().then(onAnswered, (error) => onAnswered({ tone: 'error', text: describeKnowledgeError(error) })))

  const accept = () =>
    answer(async () => {
      const outcome = await extendedApi.acceptKnowledgeConsent(consent.id, patch)
      const key = knowledgeConsentOutcomeKey(outcome)
      const text = t(key, { title: outcome.item?.title ?? patch.title ?? consent.title })
      return { tone: key === 'kn.consent.done.publishFailed' ? 'error' : 'ok', text }
    })

  async function decline() {
    const question = {
      message: t('kn.consent.declineConfirm'),
      confirmLabel: t('kn.consent.decline'),
      destructive: true,
    }
    if (!(await askConfirmation(question))) return
    await answer(async () => {
      await extendedApi.declineKnowledgeConsent(consent.id)
      return { tone: 'ok', text: t('kn.consent.done.declined', { title: consent.title }) }
    })
  }

  return (
    <article className="kv-knowledge-item" aria-label={consent.title}>
      <header>
        <h2>{t('kn.consent.from', { name: consent.employee.name || consent.employee.id })}</h2>
        <ScopeBadge scope={consent.scope} />
        {consent.revision && <Badge tone="blue">{t('kn.consent.revision')}</Badge>}
      </header>
      <FormField label={t('kn.consent.title')}>
        <Input
          value={title}
          maxLength={200}
          disabled={busy || isTitleFixed}
          title={isTitleFixed ? t('kn.consent.titleFixed') : undefined}
          onChange={(event) => setTitle(event.target.value)}
        />
      </FormField>
      <FormField label={t('kn.consent.content')}>
        <TextArea
          rows={4}
          value={content}
          maxLength={MAX_CONTENT_LENGTH}
          disabled={busy}
          onChange={(event) => setContent(event.target.value)}
        />
      </FormField>
      <footer>
        <Button size="small" variant={isEdited ? 'plain' : 'primary'} disabled={!mayAgree || isEdited} onClick={accept}>
          {t('kn.consent.agree')}
        </Button>
        <Button
          size="small"
          variant={isEdited ? 'primary' : 'plain'}
          disabled={!mayAgree || !isEdited}
          onClick={accept}
        >
          {t('kn.consent.agreeEdited')}
        </Button>
        <Button size="small" variant="ghost" disabled={busy} onClick={decline}>
          {t('kn.consent.decline')}
        </Button>
      </footer>
    </article>
  )
}
