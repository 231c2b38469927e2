import type { ReactNode } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { DocumentAsset, FileAsset, KnowledgeAsset, SkillAsset, TaskAsset } from '@/core/api/knowledge/assets'
import type { AssetKind } from '@/core/api/knowledge/knowledge'
import { formatAssetSize } from '@/core/format/bytes'
import { assetErrorMessage } from '@/core/format/failures'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openDocument, openWorkItem } from '@/core/navigation/openers'
import { ASSET_KIND_TONES } from '@/core/rules/knowledge/assets'
import { dotted } from '@/core/rules/lists'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { FileLink } from '@/ui/file-link'
import { IconHistory } from '@/ui/icons'
import { WorkItemStatusBadge } from '@/ui/work-status-badge'
import { AssetKindSelect, KnowledgeLabelPicker } from '../knowledge/kind-select'
import { ScopeBadge } from '../knowledge/parts'
import type { LineageTarget } from './lineage/parts'
import { runsText } from './texts'

const SKILL_SOURCE_TONES = { template: 'blue', template_modified: 'amber', custom: 'green' } as const

export interface RowActions {
  onLineage(target: LineageTarget): void
  onChanged(): void
  onError(text: string): void
}

type RowProps<Row> = RowActions & { row: Row }

interface FrameProps {
  title: ReactNode
  badges: ReactNode
  meta: ReactNode
  preview?: string
  children?: ReactNode
}

function Frame({ title, badges, meta, preview, children }: FrameProps) {
  return (
    <article className="kv-asset">
      <div>
        <header>
          <h2>{title}</h2>
          {badges}
        </header>
        {preview && <p className="kv-cut kv-secondary">{preview}</p>}
        <p className="kv-row-meta">{meta}</p>
      </div>
      {children && <footer className="kv-actions">{children}</footer>}
    </article>
  )
}

function KindBadge({ kind }: { kind: AssetKind | null }) {
  const t = useTranslate()
  return kind && <Badge tone={ASSET_KIND_TONES[kind]}>{t(`as.kind.${kind}`)}</Badge>
}

const LineageButton = ({ label, onClick }: { label: string; onClick(): void }) => (
  <Button size="small" icon={<IconHistory />} onClick={onClick}>
    {label}
  </Button>
)

function WorkLineageButton({ row: { workItem }, onLineage }: RowProps<DocumentAsset | FileAsset>) {
  const t = useTranslate()
  return (
    workItem && (
      <LineageButton label={t('as.act.workLineage')} onClick={() => onLineage({ kind: 'work', id: workItem.id })} />
    )
  )
}

function useProducedMeta(row: DocumentAsset | FileAsset) {
  const t = useTranslate()
  const ago = useRelativeTime()
  return dotted(
    row.createdBy && t('as.meta.createdBy', { name: row.createdBy.name }),
    row.project && t('as.meta.project', { name: row.project.name }),
    row.workItem && t('as.meta.workItem', { title: row.workItem.title }),
    row.origin === 'file' && row.conversation.title && t('as.meta.inConversation', { title: row.conversation.title }),
    t('as.meta.created', { when: ago(row.createdAt) }),
    row.origin === 'file' && formatAssetSize(row.size),
  )
}

export function KnowledgeAssetRow({ row, onLineage, onChanged, onError }: RowProps<KnowledgeAsset>) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const { id, sourceTitle, owner, verifiedAt } = row
  const meta = dotted(
    sourceTitle
      ? t('as.meta.source', { source: t('as.source.document', { title: sourceTitle }) })
      : t(`kn.source.${row.source.type}`),
    t('as.meta.created', { when: ago(row.createdAt) }),
    t('kn.meta.version', { n: row.version }),
    owner ? t('kn.meta.owner', { name: owner.name || owner.id }) : t('as.meta.noOwner'),
    verifiedAt ? t('kn.meta.verified', { when: ago(verifiedAt) }) : t('kn.meta.neverVerified'),
    t('as.meta.refs', { refs: row.refs.length, cited: row.citedBy, hits: row.hits }),
  )
  const badges = (
    <>
      <KindBadge kind={row.assetKind} />
      <ScopeBadge scope={row.scope} />
    </>
  )
  return (
    <Frame title={row.title} badges={badges} meta={meta} preview={row.preview}>
      <LineageButton label={t('as.act.lineage')} onClick={() => onLineage({ kind: 'knowledge', id })} />
      {row.canLabel && <KnowledgeLabelPicker id={id} value={row.assetKind} onChanged={onChanged} onError={onError} />}
    </Frame>
  )
}

export function DocumentAssetRow(props: RowProps<DocumentAsset>) {
  const t = useTranslate()
  const { row, onChanged, onError } = props
  const label = (kind: DocumentAsset['assetKind']) =>
    extendedApi.labelDocument(row.id, kind).then(onChanged, (error) => onError(assetErrorMessage(t, error)))
  const badges = (
    <>
      <KindBadge kind={row.assetKind} />
      <Badge tone="gray">{t('as.origin.document')}</Badge>
    </>
  )
  return (
    <Frame title={row.title} badges={badges} meta={useProducedMeta(row)}>
      <Button size="small" onClick={() => openDocument(row.id)}>
        {t('as.act.openDoc')}
      </Button>
      <WorkLineageButton {...props} />
      {row.canLabel && (
        <AssetKindSelect allowNone value={row.assetKind} options={['decision', 'sop']} onChange={label} />
      )}
    </Frame>
  )
}

export function FileAssetRow(props: RowProps<FileAsset>) {
  const t = useTranslate()
  const { row } = props
  return (
    <Frame title={row.name} badges={<Badge tone="blue">{t('as.origin.file')}</Badge>} meta={useProducedMeta(row)}>
      <FileLink file={row} className="kv-btn kv-btn-small">
        {t('as.act.openFile')}
      </FileLink>
      <WorkLineageButton {...props} />
    </Frame>
  )
}

export function TaskHistoryRow({ row, onLineage }: RowProps<TaskAsset>) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const meta = dotted(
    row.owner && t('as.meta.owner', { name: row.owner.name }),
    row.project && t('as.meta.project', { name: row.project.name }),
    row.endedAt && t('as.meta.ended', { when: ago(row.endedAt) }),
    runsText(t, row.runs),
    t('as.meta.deliverables', { n: row.deliverables }),
  )
  return (
    <Frame title={row.title} badges={<WorkItemStatusBadge status={row.status} />} meta={meta}>
      <LineageButton label={t('as.act.lineage')} onClick={() => onLineage({ kind: 'work', id: row.id })} />
      <Button size="small" onClick={() => openWorkItem(row.id)}>
        {t('as.act.openWork')}
      </Button>
    </Frame>
  )
}

export function SkillAssetRow({ row: { agent, name, source, description, blueprint } }: { row: SkillAsset }) {
  const t = useTranslate()
  const meta = (
    <span className="kv-actions">
      <PersonMiniAvatar person={agent} size={20} />
      {dotted(
        agent.name,
        blueprint && t('as.skill.blueprint', { name: blueprint.name || blueprint.id, v: blueprint.version }),
      )}
    </span>
  )
  const badge = <Badge tone={SKILL_SOURCE_TONES[source]}>{t(`as.skill.${source}`)}</Badge>
  return (
    <Frame
      title={<code>{name}</code>}
      badges={badge}
      meta={meta}
      preview={description || t('as.skill.noDescription')}
    />
  )
}
