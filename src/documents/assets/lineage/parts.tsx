import type { ReactNode } from 'react'
import type { KnowledgeLineage } from '@/core/api/knowledge/assets'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { auditLine, formatLineageTime } from '../texts'

export interface LineageTarget {
  kind: 'knowledge' | 'work'
  id: string
}

export interface PanelProps<Data> {
  data: Data
  onNavigate(target: LineageTarget): void
}

/** With an `empty` text it shows only that. */
export function LineageSection({
  title,
  empty,
  children,
}: {
  title: string
  empty?: string | false
  children: ReactNode
}) {
  return (
    <section className="kv-lineage-section">
      <h3>{title}</h3>
      <div>{empty ? <p className="kv-hint">{empty}</p> : children}</div>
    </section>
  )
}

export function TimedLine({ at, children }: { at: string; children: ReactNode }) {
  const locale = useLocaleCode()
  return (
    <li className="kv-lineage-line">
      <time dateTime={at}>{formatLineageTime(at, locale)}</time> <span>{children}</span>
    </li>
  )
}

export function AssetAuditList({
  audit,
  auditScope,
  auditTruncated,
}: Pick<KnowledgeLineage, 'audit' | 'auditScope' | 'auditTruncated'>) {
  const t = useTranslate()
  const onlyMine = auditScope === 'mine'
  return (
    <LineageSection
      title={t('as.lin.audit')}
      empty={audit.length === 0 && t(onlyMine ? 'as.lin.auditMineEmpty' : 'as.lin.auditEmpty')}
    >
      {onlyMine && <p className="kv-hint">{t('as.lin.auditMine')}</p>}
      {auditTruncated && <p className="kv-hint">{t('as.lin.auditTruncated', { n: audit.length })}</p>}
      <ol>
        {audit.map((entry) => (
          <TimedLine key={entry.id} at={entry.at}>
            {auditLine(t, entry)}
          </TimedLine>
        ))}
      </ol>
    </LineageSection>
  )
}
