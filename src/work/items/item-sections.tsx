import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { WorkItemDetail, WorkItemStatus, WorkSource } from '@/core/api/work/work-items'
import { formatDurationSeconds } from '@/core/format/durations'
import { failureText } from '@/core/format/failures'
import { useBoardColumnTitle } from '@/core/format/labels'
import { formatRelativeTimeAhead } from '@/core/format/relative-time'
import { useDateTimeFormatter, useRelativeTime } from '@/core/format/use-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { openBoardCard, openConversation } from '@/core/navigation/openers'
import { settableStatuses, workItemStatusKey, workItemTransitionErrorKey } from '@/core/rules/work/work-items'
import { errorCode } from '@/core/transport/api-error'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { DocumentList } from '@/ui/document-list'
import { FieldError } from '@/ui/forms/form-field'
import { IconCalendar, IconChevronRight, IconColumns, IconMessage, IconPhone } from '@/ui/icons'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { RowText } from '@/ui/row-text'
import { useRequest } from '@/ui/use-request'
import { ApprovalRow } from '../inbox/approvals/approval-row'

function LinkRow({ icon, title, meta, onClick }: { icon: ReactNode; title: string; meta: string; onClick(): void }) {
  return (
    <button type="button" className="kv-row kv-row-flush" onClick={onClick}>
      {icon}
      <RowText title={title} meta={meta} />
      <IconChevronRight />
    </button>
  )
}

export function LinkedRecords({
  detail: {
    item: { card },
    documents,
    events,
  },
}: {
  detail: WorkItemDetail
}) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const titleOf = useBoardColumnTitle()
  return (
    <>
      <section>
        <CardHead title={t('wi.card')} />
        {card ? (
          <LinkRow
            icon={<IconColumns />}
            title={`${card.boardTitle} · ${titleOf(card.columnTitle)}`}
            meta={card.assignee?.name ?? t('wi.noOwner')}
            onClick={() => openBoardCard(card.boardId, card.cardId)}
          />
        ) : (
          <p className="kv-none">{t('wi.noCard')}</p>
        )}
      </section>
      {documents.length > 0 && (
        <Fold summary={`${t('wi.docs')} (${documents.length})`}>
          <DocumentList docs={documents} empty={t('wi.noDocs')} />
        </Fold>
      )}
      <section>
        <CardHead title={t('wi.events')} />
        {events.length === 0 && <p className="kv-none">{t('wi.noEvents')}</p>}
        {events.map(({ id, title, startAt, assignee }) => (
          <div key={id} className="kv-row kv-row-flush">
            <IconCalendar />
            <span className="kv-row-main">
              <span className="kv-row-title kv-cut">{title}</span>
              <span className="kv-row-meta">{formatRelativeTimeAhead(startAt, Date.now(), t, locale)}</span>
            </span>
            {assignee && <PersonMiniAvatar person={assignee} size={22} />}
          </div>
        ))}
      </section>
    </>
  )
}

export function RunsSection({ detail: { runs, control } }: { detail: WorkItemDetail }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  return (
    <section>
      <CardHead title={t('wi.runs')} />
      <Facts pairs>
        <Fact label={t('wi.runsTotal')}>{runs.total}</Fact>
        <Fact label={t('wi.runsCompleted')}>{runs.completed}</Fact>
        <Fact label={t('wi.runsFailed')}>{runs.failed}</Fact>
        {control && <Fact label={t('wi.runsCancelled')}>{control.cancelledRuns}</Fact>}
        <Fact label={t('wi.runsActive')}>{formatDurationSeconds(runs.activeSeconds, t)}</Fact>
        <Fact label={t('wi.runsLast')}>{runs.lastAt && ago(runs.lastAt)}</Fact>
      </Facts>
      <p className="kv-hint">{t('wi.runsNote')}</p>
    </section>
  )
}

export function WorkItemApprovalsCard({
  waiting: { approvals },
  onDecided,
}: {
  waiting: NonNullable<WorkItemDetail['waiting']>
  onDecided(): void
}) {
  const t = useTranslate()
  const openInbox = { label: t('wi.wait.openInbox'), onClick: () => useKovraNav.getState().go({ name: 'approvals' }) }
  return (
    <Card>
      <CardHead
        title={t('wi.wait.title')}
        action={approvals.some(({ status }) => status === 'pending') ? openInbox : undefined}
      />
      <h3 className="kv-label-small">{t('wi.wait.approvals')}</h3>
      {approvals.length === 0 && <p className="kv-none">{t('wi.wait.noApprovals')}</p>}
      {approvals.map((approval) => (
        <ApprovalRow key={approval.id} approval={approval} showWorkItem={false} onDecided={onDecided} />
      ))}
    </Card>
  )
}

function Source({ source }: { source?: WorkSource | null }) {
  const t = useTranslate()
  const format = useDateTimeFormatter()
  if (!source) return <p className="kv-none">{t('wi.noSource')}</p>
  const { type, id, visible, conversationId } = source
  if (type === 'card') return <p>{t('wi.sourceCard')}</p>
  if (!visible)
    return <p className="kv-none">{t(type === 'message' ? 'wi.sourceHidden' : 'wi.sourceLiveCallHidden')}</p>
  if (type === 'message')
    return (
      <LinkRow
        icon={<IconMessage />}
        title={source.conversationTitle || t('wi.sourceMessage')}
        meta={source.excerpt}
        onClick={() => openConversation(conversationId, id)}
      />
    )
  const meta = t('wi.sourceLiveCallWith', { name: source.person?.name || '—', when: format(source.at) })
  return (
    <LinkRow
      icon={<IconPhone />}
      title={t('wi.sourceLiveCall')}
      meta={meta}
      onClick={() => openConversation(conversationId)}
    />
  )
}

export function SourceSection({ source }: { source?: WorkSource | null }) {
  const t = useTranslate()
  return (
    <section>
      <CardHead title={t('wi.source')} />
      <Source source={source} />
    </section>
  )
}

export function StatusSection({
  detail: { item, transitions = [], control },
  onChanged,
}: {
  detail: WorkItemDetail
  onChanged(): void
}) {
  const t = useTranslate()
  const statuses = settableStatuses(item.status, transitions, Boolean(control))
  const { busy, error, run } = useRequest((failure) => {
    if (workItemTransitionErrorKey(errorCode(failure))) onChanged()
    return failureText(t, failure, workItemTransitionErrorKey)
  })
  const change = (status: WorkItemStatus) => run(() => extendedApi.patchWorkItem(item.id, { status }).then(onChanged))
  return (
    <section>
      <CardHead title={t('wi.setStatus')} />
      <div className="kv-actions">
        {statuses.map((status) => (
          <Button key={status} size="small" disabled={busy} onClick={() => change(status)}>
            {t(workItemStatusKey(status))}
          </Button>
        ))}
        {statuses.length === 0 && <p className="kv-none">{t('wi.noTransitions')}</p>}
      </div>
      <p className="kv-hint">{t('wi.setStatusNote')}</p>
      {error && <FieldError>{error}</FieldError>}
    </section>
  )
}
