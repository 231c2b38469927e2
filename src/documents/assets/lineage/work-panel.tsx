import type { WorkItemLineage } from '@/core/api/knowledge/assets'
import { formatDurationSeconds } from '@/core/format/durations'
import { useBoardColumnTitle } from '@/core/format/labels'
import { translateOr, useLocaleCode, useTranslate } from '@/core/i18n'
import { openDocument, openWorkItem } from '@/core/navigation/openers'
import { approvalStatusKey } from '@/core/rules/inbox/approvals'
import { dotted } from '@/core/rules/lists'
import { LinkButton } from '@/ui/button'
import { FileLink } from '@/ui/file-link'
import { WorkItemStatusBadge } from '@/ui/work-status-badge'
import { formatLineageTime, runsText } from '../texts'
import { AssetAuditList, LineageSection, type PanelProps, TimedLine } from './parts'

const SUMMARY_CHARS = 80

function shortened(summary: string) {
  const letters = [...summary]
  return letters.length > SUMMARY_CHARS ? `${letters.slice(0, SUMMARY_CHARS).join('')}…` : summary
}

export function WorkItemLineagePanel({ data, onNavigate }: PanelProps<WorkItemLineage>) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const columnTitle = useBoardColumnTitle()
  const { item, source, runs, documents, files = [], approvals, knowledge } = data

  function origin() {
    if (source?.type !== 'message') return t(source ? 'as.lin.originCard' : 'as.lin.noOrigin')
    return source.visible
      ? t('as.lin.srcMessage', { title: source.conversationTitle ?? '', excerpt: source.excerpt ?? '' })
      : t('as.lin.srcMessageHidden')
  }

  return (
    <>
      <header className="kv-actions kv-hint">
        <WorkItemStatusBadge status={item.status} />
        {dotted(
          item.owner && t('as.meta.owner', { name: item.owner.name }),
          item.project && t('as.meta.project', { name: item.project.name }),
          t('as.lin.createdEnded', {
            created: formatLineageTime(item.createdAt, locale),
            ended: formatLineageTime(item.endedAt, locale),
          }),
        )}
        <LinkButton onClick={() => openWorkItem(item.id)}>{t('as.act.openWork')}</LinkButton>
      </header>

      <LineageSection title={t('as.lin.origin')}>
        <p>{origin()}</p>
        {item.card && (
          <p>{t('as.lin.card', { board: item.card.boardTitle, column: columnTitle(item.card.columnTitle) })}</p>
        )}
      </LineageSection>

      <LineageSection title={t('as.lin.runs')} empty={runs.rows.length === 0 && t('as.meta.noRuns')}>
        <p>{runsText(t, runs.summary)}</p>
        <ol>
          {runs.rows.map(({ id, startedAt, agent, status, durationSeconds, linked }) => (
            <TimedLine key={id} at={startedAt}>
              {dotted(
                agent?.name ?? '—',
                translateOr(t, `as.run.${status}`, t('as.run.other')),
                formatDurationSeconds(durationSeconds, t),
                linked && t('as.lin.runLinked'),
              )}
            </TimedLine>
          ))}
        </ol>
        {runs.truncated && <p className="kv-hint">{t('as.lin.runsTruncated')}</p>}
        <p className="kv-hint">{t('as.lin.runsPrivacy')}</p>
      </LineageSection>

      <LineageSection
        title={t('as.lin.deliverables')}
        empty={files.length + documents.length === 0 && t('as.empty.deliverables')}
      >
        {files.map((file) => (
          <div key={file.id}>
            <FileLink file={file} /> · {dotted(t('as.origin.file'), file.createdBy?.name)}
          </div>
        ))}
        {documents.map(({ id, title, assetKind, createdBy }) => (
          <p key={id}>
            <LinkButton onClick={() => openDocument(id)}>{title}</LinkButton>
            {[assetKind && t(`as.kind.${assetKind}`), createdBy?.name].map((fact) => fact && ` · ${fact}`)}
          </p>
        ))}
      </LineageSection>

      <LineageSection title={t('as.lin.approvals')} empty={approvals.length === 0 && t('wi.wait.noApprovals')}>
        <ol>
          {approvals.map(({ id, createdAt, kind, status, summary, decidedBy }) => (
            <TimedLine key={id} at={createdAt}>
              {dotted(
                t(kind === 'tool_call' ? 'ap.kind.tool_call' : 'ap.kind.manual'),
                t(approvalStatusKey(status)),
                shortened(summary),
                decidedBy?.name,
              )}
            </TimedLine>
          ))}
        </ol>
      </LineageSection>

      <LineageSection title={t('as.lin.knowledge')} empty={knowledge.length === 0 && t('as.lin.noKnowledge')}>
        {knowledge.map(({ id, title, version, status }) => (
          <p key={id}>
            <LinkButton onClick={() => onNavigate({ kind: 'knowledge', id })}>
              {t('as.ref.knowledge', { title, v: version })}
            </LinkButton>{' '}
            · {t(`kn.status.${status}`)}
          </p>
        ))}
      </LineageSection>

      <AssetAuditList {...data} />
    </>
  )
}
