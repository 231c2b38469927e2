import type { AssetRef, KnowledgeLineage } from '@/core/api/knowledge/assets'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { openDocument } from '@/core/navigation/openers'
import { lookUp } from '@/core/rules/values'
import { safeHref } from '@/core/text/safe-href'
import { Badge } from '@/ui/badge'
import { LinkButton } from '@/ui/button'
import { ScopeBadge } from '../../knowledge/parts'
import { assetRefLabel, sourceLine, versionLines } from '../texts'
import { AssetAuditList, LineageSection, type PanelProps } from './parts'

const STATUS_TONES = { published: 'green', retired: 'gray', rejected: 'red' } as const

function Reference({ data: ref, onNavigate }: PanelProps<AssetRef>) {
  const label = assetRefLabel(ref, useTranslate())
  const href = ref.kind === 'url' && safeHref(ref.id)
  const kind =
    ref.kind === 'knowledge_item' && ref.visible ? 'knowledge' : ref.kind === 'work_item' && ref.exists && 'work'
  if (kind) return <LinkButton onClick={() => onNavigate({ kind, id: ref.id })}>{label}</LinkButton>
  if (!href) return <p>{label}</p>
  return (
    <a className="kv-link" href={href} target="_blank" rel="noopener noreferrer">
      {label}
    </a>
  )
}

export function KnowledgeLineagePanel({ data, onNavigate }: PanelProps<KnowledgeLineage>) {
  const t = useTranslate()
  const locale = useLocaleCode()
  const { item, source, project, workItem, versions, refs, citedBy } = data
  return (
    <>
      <header className="kv-actions kv-hint">
        <Badge tone="blue">{t(`as.kind.${item.assetKind}`)}</Badge>
        <ScopeBadge scope={item.scope} />
        {t('as.meta.refs', { refs: item.refs.length, cited: item.citedBy, hits: item.hits })}
      </header>

      <LineageSection title={t('as.lin.source')}>
        <p>
          {sourceLine(t, source)}{' '}
          {source.type === 'document' && source.exists && (
            <LinkButton onClick={() => openDocument(source.id)}>{t('as.act.openDoc')}</LinkButton>
          )}
        </p>
        {project && <p>{t('as.meta.project', { name: project.name })}</p>}
        {workItem && (
          <LinkButton onClick={() => onNavigate({ kind: 'work', id: workItem.id })}>
            {t('as.lin.fromWork', { title: workItem.title })}
          </LinkButton>
        )}
      </LineageSection>

      <LineageSection title={t('as.lin.versions')}>
        {versions.map((version) => (
          <article key={version.id} aria-current={version.id === item.id || undefined}>
            <header className="kv-actions">
              <b>{t('kn.meta.version', { n: version.version })}</b>
              <Badge compact tone={lookUp(STATUS_TONES, version.status) ?? 'amber'}>
                {t(`kn.status.${version.status}`)}
              </Badge>
              {version.title}
            </header>
            {versionLines(t, locale, version).map((line) => (
              <p key={line}>{line}</p>
            ))}
          </article>
        ))}
      </LineageSection>

      <LineageSection title={t('as.lin.refs')} empty={refs.length === 0 && t('as.lin.noRefs')}>
        {refs.map((ref) => (
          <Reference key={`${ref.kind}:${ref.id}`} data={ref} onNavigate={onNavigate} />
        ))}
      </LineageSection>

      <LineageSection title={t('as.lin.citedBy')} empty={citedBy.length === 0 && t('as.lin.noCitedBy')}>
        {citedBy.map((citing) => (
          <Reference
            key={citing.id}
            data={{ ...citing, kind: 'knowledge_item', visible: true }}
            onNavigate={onNavigate}
          />
        ))}
        {data.citedByTruncated && <p className="kv-hint">{t('as.lin.citedByTruncated', { n: item.citedBy })}</p>}
        <p className="kv-hint">{t('as.lin.hits', { n: item.hits })}</p>
      </LineageSection>

      <AssetAuditList {...data} />
    </>
  )
}
