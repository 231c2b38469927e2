import { useId, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { AssetKind } from '@/core/api/knowledge/knowledge'
import type { KnowledgeReview } from '@/core/api/knowledge/knowledge-cards'
import { errorMessage } from '@/core/errors'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { translateOr, useTranslate } from '@/core/i18n'
import { openDocument } from '@/core/navigation/openers'
import { knowledgeReviewPage } from '@/core/navigation/pages'
import {
  isMajorRewrite,
  isReviewPending,
  knowledgeScopeLabel,
  majorRewriteConfirmText,
  REVIEW_CARD_KINDS,
  reviewImpactText,
  reviewKindKey,
} from '@/core/rules/knowledge/knowledge'
import {
  isMajorRewriteUnconfirmed,
  isReviewDocumentError,
  knowledgeErrorKey,
  reviewErrorKey,
} from '@/core/rules/knowledge/knowledge-errors'
import { dotted } from '@/core/rules/lists'
import type { Slots } from '@/core/slots'
import { refreshTodoBadges } from '@/core/stores/badges'
import { errorCode } from '@/core/transport/api-error'
import { Button, type ButtonProps } from '@/ui/button'
import { TextDiffView } from '@/ui/diff/diff-views'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { useRequest } from '@/ui/use-request'
import { KnowledgeText } from '../items/knowledge-text'
import { RewriteAlert, TextBox } from '../parts'
import { knowledgeReviewStatusLine } from '../texts'
import { FullText, PageLink, Quoted, SettledCard, useCardRecord } from './card-parts'

export function KnowledgeReviewCard({ itemId, fallbackText }: Slots['KnowledgeReviewCard']) {
  const t = useTranslate()
  const format = useDateTimeFormatter()
  const {
    record: review,
    reload,
    replace,
  } = useCardRecord('knowledge_review.updated', itemId, async () => (await extendedApi.reviewCard(itemId)).card)
  const { busy, run } = useRequest()
  const [chosenKind, setKind] = useState<AssetKind>()
  const [step, setStep] = useState<'choosing' | 'rejecting' | 'confirming'>('choosing')
  const [reason, setReason] = useState('')
  const [failure, setFailure] = useState<{ error: unknown } | null>(null)
  if (!review) return <p className="kv-note kv-notice">{fallbackText}</p>

  const { title, can, replaces, documentId, proposedBy } = review
  const kind = chosenKind ?? review.assetKind
  const change =
    review.change === 'revision' && replaces ? t('kr.card.revision', { v: replaces.version }) : t('kr.card.new')
  const head = dotted(t('kr.card.label'), change, t(reviewKindKey(kind)))
  const scope = t('kr.card.scope', { scope: knowledgeScopeLabel(t, review.scope) })
  const statusLine = knowledgeReviewStatusLine(t, format, review)
  const pageLink = <PageLink page={knowledgeReviewPage(itemId)}>{t('kr.card.openPage')}</PageLink>

  if (!isReviewPending(review)) {
    return (
      <SettledCard
        summary={
          <>
            {head} <Quoted title={title} strong={review.status === 'published'} />
            {statusLine && ` · ${statusLine}`}
          </>
        }
      >
        <p className="kv-hint">{scope}</p>
        <ReviewText review={{ ...review, diff: null }} />
        <p>{pageLink}</p>
      </SettledCard>
    )
  }

  const send = (request: () => Promise<{ card: KnowledgeReview }>) =>
    run(async () => {
      setFailure(null)
      try {
        replace((await request()).card)
        setStep('choosing')
        setKind(undefined)
        setReason('')
      } catch (error) {
        if (isMajorRewriteUnconfirmed(errorCode(error))) setStep('confirming')
        else setFailure({ error })
        reload()
      }
      refreshTodoBadges()
    })
  const approve = (confirmMajorRewrite: boolean) =>
    send(() => extendedApi.approveReviewCard(itemId, chosenKind, { confirmMajorRewrite }))
  const button = (label: string, onClick: () => void, variant?: ButtonProps['variant']) => (
    <Button size="small" variant={variant} disabled={busy} onClick={onClick}>
      {label}
    </Button>
  )
  const mayAct = can.approve || can.reject
  const impact = reviewImpactText(t, kind, review.standingAudience)
  const code = errorCode(failure?.error)

  return (
    <section className="kv-ask-card" data-tone={mayAct ? 'blue' : undefined} aria-label={title}>
      <header>
        <small>{head}</small>
        <b>《{title}》</b>
        <p className="kv-hint">
          {dotted(scope, proposedBy?.name && t('kr.card.proposedBy', { name: proposedBy.name }))}
        </p>
      </header>
      <RewriteAlert item={review} />
      <ReviewText review={review} />
      {can.changeKind && (
        <KindChoice
          value={kind}
          disabled={busy}
          onChange={(kind) => setKind(kind === review.assetKind ? undefined : kind)}
        />
      )}
      {impact && <p className={mayAct ? 'kv-ask-impact' : 'kv-hint'}>{impact}</p>}
      {step === 'confirming' && (
        <footer>
          <FieldError>{majorRewriteConfirmText(t, review.supersedes)}</FieldError>
          {button(t('kn.rewrite.confirm'), () => approve(true), 'danger')}
          {button(t('kn.rewrite.cancel'), () => setStep('choosing'))}
        </footer>
      )}
      {step === 'rejecting' && (
        <footer>
          <Input
            autoFocus
            inputSize="sm"
            aria-label={t('kr.card.rejectReason')}
            placeholder={t('kr.card.rejectReason')}
            maxLength={500}
            value={reason}
            onChange={(event) => setReason(event.target.value)}
          />
          {button(
            t('kr.card.rejectConfirm'),
            () => send(() => extendedApi.rejectReviewCard(itemId, reason.trim())),
            'danger',
          )}
          {button(t('kr.card.cancel'), () => setStep('choosing'))}
        </footer>
      )}
      {step === 'choosing' && (
        <footer>
          {statusLine && <p className="kv-hint">{statusLine}</p>}
          {can.approve &&
            button(
              t('kr.card.approve'),
              () => (isMajorRewrite(review) ? setStep('confirming') : approve(false)),
              'primary',
            )}
          {can.reject && button(t('kr.card.reject'), () => setStep('rejecting'))}
          {pageLink}
        </footer>
      )}
      {failure && (
        <footer>
          <FieldError>
            {translateOr(
              t,
              reviewErrorKey(code) ?? knowledgeErrorKey(code),
              t('kr.err.failed', { error: errorMessage(failure.error) }),
            )}
          </FieldError>
          {isReviewDocumentError(code) &&
            documentId &&
            button(t('kr.card.openDocument'), () => openDocument(documentId))}
        </footer>
      )}
    </section>
  )
}

function ReviewText({ review: { content, contentHidden, diff } }: { review: KnowledgeReview }) {
  const t = useTranslate()
  if (contentHidden) return <p className="kv-hint">{t('kr.card.hidden')}</p>
  const text = <KnowledgeText content={content} />
  if (!diff) return <TextBox>{text}</TextBox>
  return (
    <>
      <p className="kv-hint">{t('kr.card.diff')}</p>
      <TextBox vh={50}>
        <TextDiffView diff={diff} />
      </TextBox>
      <FullText text={text} />
    </>
  )
}

function KindChoice({
  value,
  disabled,
  onChange,
}: {
  value: AssetKind
  disabled: boolean
  onChange(kind: AssetKind): void
}) {
  const t = useTranslate()
  const name = useId()
  return (
    <div role="radiogroup" aria-label={t('kr.card.kind')} className="flex flex-wrap items-center gap-x-4">
      <span className="kv-hint">{t('kr.card.kind')}</span>
      {REVIEW_CARD_KINDS.map((kind) => (
        <label key={kind} className="kv-check">
          <input
            type="radio"
            name={name}
            checked={kind === value}
            disabled={disabled}
            onChange={() => onChange(kind)}
          />
          {t(reviewKindKey(kind))}
        </label>
      ))}
    </div>
  )
}
