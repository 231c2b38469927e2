import { useState } from 'react'
import type { KnowledgeItem } from '@/core/api/knowledge/knowledge'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openDocument } from '@/core/navigation/openers'
import {
  isMajorRewrite,
  isReviewPending,
  KNOWLEDGE_STATUS_TONES,
  knowledgeDocumentAction,
  knowledgeTidyNote,
  majorRewriteNote,
  privateDmConsentLine,
  revertTargetVersion,
} from '@/core/rules/knowledge/knowledge'
import { dotted } from '@/core/rules/lists'
import { useFeatureFlag } from '@/core/stores/features'
import { Badge } from '@/ui/badge'
import { Button, type ButtonProps } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { KnowledgeLabelPicker } from '../kind-select'
import { ScopeBadge, TextBox, useKnowledgeItem } from '../parts'
import { publishErrorText } from '../texts'
import { KnowledgeText } from './knowledge-text'
import { MajorRewriteConfirmDialog, RewriteCompare } from './rewrite'
import { type ItemCardProps, useItemActions } from './use-item-actions'

const bringToMiddle = (card: HTMLElement | null) => void card?.scrollIntoView({ block: 'center' })

function KnowledgeItemMeta({ item }: { item: KnowledgeItem }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const { status, proposedBy, owner, verifiedAt, confidence } = item
  const use = [
    verifiedAt ? t('kn.meta.verified', { when: ago(verifiedAt) }) : t('kn.meta.neverVerified'),
    t('kn.meta.hits', { n: item.hits }),
  ]
  return (
    <p className="kv-hint">
      {dotted(
        t('kn.meta.version', { n: item.version }),
        t(`kn.source.${item.source.type}`),
        t('kn.meta.proposedBy', { name: proposedBy.name || proposedBy.id }),
        owner && t('kn.meta.owner', { name: owner.name || owner.id }),
        ...(status === 'published' || status === 'retired' ? use : [ago(item.createdAt)]),
        confidence !== null && t('kn.meta.confidence', { n: confidence.toFixed(2) }),
      )}
    </p>
  )
}

export function KnowledgeItemCard(props: ItemCardProps) {
  const { item, focused = false, onChanged, onNotice } = props
  const { id, title, status, source, canReview, canManage, publishError } = item
  const t = useTranslate()
  const actions = useItemActions(props)
  const [text, setText] = useState<'unread' | 'shown' | 'hidden'>(focused ? 'shown' : 'unread')
  const [comparing, setComparing] = useState(false)
  const whole = useKnowledgeItem(text === 'unread' ? null : id)
  const documentAction = knowledgeDocumentAction(item, useFeatureFlag('kovra_project_visibility'))
  const [tidyNote, rewriteNote, revertTo] = [
    knowledgeTidyNote(t, item),
    majorRewriteNote(t, item),
    revertTargetVersion(item),
  ]
  const isReviewing = isReviewPending(item) && canReview
  const isManaging = status === 'published' && canManage
  const notes = [
    privateDmConsentLine(t, item),
    tidyNote,
    status === 'rejected' && item.reviewNote && t('kn.meta.rejected', { reason: item.reviewNote }),
    status === 'retired' &&
      (item.supersededBy ? t('kn.meta.superseded') : t('kn.meta.retired', { reason: item.retiredReason || '—' })),
    documentAction === 'narrow' && t('kn.doc.narrowScope'),
  ].flatMap((note) => note || [])

  const look = (label: string, onClick: () => void, expanded?: boolean) => (
    <Button size="small" variant="ghost" aria-expanded={expanded} onClick={onClick}>
      {label}
    </Button>
  )
  const act = (label: string, action: () => unknown, more?: ButtonProps) => (
    <Button size="small" disabled={actions.busy} onClick={() => action()} {...more}>
      {label}
    </Button>
  )
  const approve = () => (isMajorRewrite(item) ? actions.setConfirming(true) : actions.approve(false))

  return (
    <article
      ref={focused ? bringToMiddle : undefined}
      className="kv-knowledge-item"
      aria-label={title}
      aria-current={focused || undefined}
    >
      <header>
        <h2>{title}</h2>
        <Badge tone={KNOWLEDGE_STATUS_TONES[status]}>{t(`kn.status.${status}`)}</Badge>
        <ScopeBadge scope={item.scope} />
        {documentAction && documentAction !== 'open' && (
          <Badge tone="amber" title={t('kn.doc.missingHint')}>
            {t('kn.doc.missing')}
          </Badge>
        )}
        {tidyNote && (
          <Badge tone="gray" title={tidyNote}>
            {t('kn.tidy.badge')}
          </Badge>
        )}
        {rewriteNote && (
          <Badge tone="red" title={rewriteNote}>
            {t('kn.rewrite.badge')}
          </Badge>
        )}
      </header>
      <KnowledgeItemMeta item={item} />
      {notes.map((note) => (
        <p key={note} className="kv-hint">
          {note}
        </p>
      ))}
      {rewriteNote && <FieldError>{rewriteNote}</FieldError>}
      {publishError && (
        <InfoNote tone="warn">
          {t('kn.meta.publishError', { reason: publishErrorText(t, publishError).replace(/[.。]$/, '') })}
        </InfoNote>
      )}
      {actions.documentRefusal && (
        <InfoNote tone="warn">
          {actions.documentRefusal} {look(t('kr.card.openDocument'), () => openDocument(source.id))}
        </InfoNote>
      )}
      {text === 'shown' ? (
        <TextBox vh={60}>
          {whole.item ? <KnowledgeText content={whole.item.content ?? ''} /> : (whole.error ?? '…')}
        </TextBox>
      ) : (
        <p className="kv-cut">{item.preview}</p>
      )}
      {comparing && isReviewing && <RewriteCompare item={item} />}
      <footer>
        <span>
          {look(
            t(text === 'shown' ? 'kn.act.hide' : 'kn.act.view'),
            () => setText(text === 'shown' ? 'hidden' : 'shown'),
            text === 'shown',
          )}
          {isReviewing &&
            item.supersedes &&
            look(
              t(comparing ? 'kn.rewrite.hideCompare' : 'kn.rewrite.compare'),
              () => setComparing(!comparing),
              comparing,
            )}
          {documentAction === 'open' && look(t('kn.doc.open'), () => openDocument(source.id))}
        </span>
        {documentAction === 'create' && act(t('kn.doc.create'), actions.createDocument)}
        {isReviewing &&
          act(t(status === 'approved' ? 'kn.act.retryPublish' : 'kn.act.approve'), approve, { variant: 'primary' })}
        {isReviewing &&
          (status === 'candidate'
            ? act(t('kn.act.reject'), actions.reject)
            : act(t('kn.act.abandon'), actions.abandon))}
        {isManaging && act(t('kn.act.verify'), actions.verify)}
        {isManaging && act(t('kn.act.retire'), actions.retire)}
        {revertTo !== null &&
          act(t('kn.revert.action'), actions.revert, { title: t('kn.revert.hint', { to: revertTo }) })}
        {item.assetKind && canReview && (
          <KnowledgeLabelPicker
            id={id}
            value={item.assetKind}
            onError={(text) => onNotice({ tone: 'error', text })}
            onChanged={(kind) => {
              onNotice({ tone: 'ok', text: t('kn.label.done', { title, kind: t(`as.kind.${kind}`) }) })
              onChanged()
            }}
          />
        )}
      </footer>
      {actions.confirming && (
        <MajorRewriteConfirmDialog
          supersedes={item.supersedes}
          onConfirm={() => actions.approve(true)}
          onClose={() => actions.setConfirming(false)}
        />
      )}
    </article>
  )
}
