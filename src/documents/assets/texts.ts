import type {
  AssetAuditEntry,
  AssetRef,
  KnowledgeLineage,
  LineageVersion,
  RunTotals,
} from '@/core/api/knowledge/assets'
import { formatDurationSeconds } from '@/core/format/durations'
import { formatMoment } from '@/core/format/time'
import { type Translate, translateOr } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { isOneOf, isString } from '@/core/rules/values'
import { WORK_ITEM_STATUSES, workItemStatusKey } from '@/core/rules/work/work-items'

const NONE = '—'

export const formatLineageTime = (time: string | null | undefined, locale: string) =>
  time ? formatMoment(time, locale) : NONE

export const runsText = (t: Translate, { total: n, completed: ok, failed, cancelled, activeSeconds }: RunTotals) =>
  n > 0
    ? dotted(
        t('as.meta.runs', { n, ok, failed, cancelled }),
        t('as.meta.active', { d: formatDurationSeconds(activeSeconds, t) ?? NONE }),
      )
    : t('as.meta.noRuns')

export function assetRefLabel(
  { kind, id, exists, visible, title = '', version, conversationTitle = '', excerpt = '' }: AssetRef,
  t: Translate,
): string {
  switch (kind) {
    case 'document':
      return exists ? t('as.ref.document', { title }) : t('as.ref.gone')
    case 'work_item':
      return exists ? t('as.ref.work', { title }) : t('as.ref.gone')
    case 'knowledge_item':
      return visible ? t('as.ref.knowledge', { title, v: version ?? '' }) : t('as.ref.hidden')
    case 'message':
      return visible ? t('as.ref.message', { title: conversationTitle, excerpt }) : t('as.ref.messageHidden')
    default:
      return id
  }
}

export function sourceLine(
  t: Translate,
  { type, exists, visible, title = '', conversationTitle = '', excerpt = '', proposedBy }: KnowledgeLineage['source'],
): string {
  if (type === 'message')
    return visible ? t('as.lin.srcMessage', { title: conversationTitle, excerpt }) : t('as.lin.srcMessageHidden')
  if (type === 'document' || type === 'work_item')
    return exists ? t(type === 'document' ? 'as.lin.srcDocument' : 'as.lin.srcWorkItem', { title }) : t('as.ref.gone')
  return t(type === 'agent' ? 'as.lin.srcAgent' : 'as.lin.srcText', { name: proposedBy.name || proposedBy.id })
}

/** What became of one version, a line a step. */
export function versionLines(t: Translate, locale: string, version: LineageVersion): string[] {
  const { status, confidence, reviewedAt, publishedAt, owner, verifiedAt, retiredAt } = version
  const step = (time: string, by?: { id: string; name?: string } | null) => ({
    when: formatLineageTime(time, locale),
    name: by?.name || by?.id || NONE,
  })
  return [
    dotted(
      t('as.lin.proposed', step(version.createdAt, version.proposedBy)),
      typeof confidence === 'number' && t('kn.meta.confidence', { n: confidence.toFixed(2) }),
    ),
    reviewedAt &&
      dotted(
        t(status === 'rejected' ? 'as.lin.rejected' : 'as.lin.reviewed', step(reviewedAt, version.reviewedBy)),
        version.reviewNote,
      ),
    publishedAt &&
      dotted(t('as.lin.published', step(publishedAt)), owner && t('kn.meta.owner', { name: owner.name || owner.id })),
    verifiedAt && t('as.lin.verified', step(verifiedAt, version.verifiedBy)),
    retiredAt &&
      (version.supersededBy
        ? t('as.lin.superseded', step(retiredAt))
        : t('as.lin.retired', { ...step(retiredAt), reason: version.retiredReason || NONE })),
  ].filter((line): line is string => Boolean(line))
}

const auditStatusLabel = (value: unknown, t: Translate) =>
  isOneOf(WORK_ITEM_STATUSES, value) ? t(workItemStatusKey(value)) : isString(value) ? value : NONE

export function auditLine(t: Translate, { kind, detail, actor }: AssetAuditEntry): string {
  const { from, to, assetKind, version, restoredVersion, source } = detail
  const values = {
    from: auditStatusLabel(from, t),
    to: auditStatusLabel(to, t),
    kind: t(`as.kind.${assetKind ?? 'none'}`),
    version: version ?? NONE,
    restored: restoredVersion ?? NONE,
  }
  return dotted(
    translateOr(t, `as.audit.${kind}`, t('as.audit.other'), values),
    actor && (actor.name || actor.id) + (actor.kind === 'agent' ? t('as.lin.agentSuffix') : ''),
    source && t('as.lin.via', { source: translateOr(t, `as.src.${source}`, source) }),
  )
}
