import { useRef } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { KnowledgeLineage, WorkItemLineage } from '@/core/api/knowledge/assets'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { LoadFailed, Skeleton } from '@/ui/states'
import { KnowledgeLineagePanel } from './knowledge-panel'
import type { LineageTarget } from './parts'
import { WorkItemLineagePanel } from './work-panel'

interface AssetLineageDialogProps {
  target: LineageTarget
  onNavigate(target: LineageTarget): void
  onClose(): void
}

/** Where a piece of knowledge or of work came from, what it produced, and who acted on it. */
export function AssetLineageDialog({ target: { kind, id }, onNavigate, onClose }: AssetLineageDialogProps) {
  const t = useTranslate()
  const body = useRef<HTMLDivElement>(null)
  const { data, error, reload } = useResource<KnowledgeLineage | WorkItemLineage>(`assets:lineage:${kind}:${id}`, () =>
    kind === 'knowledge' ? extendedApi.knowledgeLineage(id) : extendedApi.workItemLineage(id),
  )

  function follow(next: LineageTarget) {
    // The link is about to go, and would take the focus with it.
    body.current?.focus({ preventScroll: true })
    onNavigate(next)
  }

  return (
    <ModalDialog
      width={760}
      focusableBody
      title={t(`as.lin.${kind}Title`, { title: data?.item.title ?? '' })}
      onClose={onClose}
    >
      <div ref={body} tabIndex={-1} className="kv-lineage">
        {!data && (error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={5} />)}
        {data &&
          ('versions' in data ? (
            <KnowledgeLineagePanel data={data} onNavigate={follow} />
          ) : (
            <WorkItemLineagePanel data={data} onNavigate={follow} />
          ))}
      </div>
    </ModalDialog>
  )
}
