import { useState } from 'react'
import type { KnowledgeLibrary } from '@/core/api/knowledge/knowledge'
import { useTranslate } from '@/core/i18n'
import type { Resource } from '@/core/resource'
import { Button } from '@/ui/button'
import { DocumentList } from '@/ui/document-list'
import { LoadFailed, Skeleton } from '@/ui/states'
import { type ProposalTarget, ProposeKnowledgeDialog } from '../items/propose-dialog'

interface LibraryListProps {
  library: Resource<KnowledgeLibrary>
  /** Without it the knowledge service is off. */
  onProposed?(documentId: string, text: string): void
  proposedIds: string[]
}

export function LibraryList({ library: { data, error, reload }, onProposed, proposedIds }: LibraryListProps) {
  const t = useTranslate()
  const [target, setTarget] = useState<ProposalTarget | null>(null)
  if (!data) return error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={6} />

  const labelOf = (id: string) => {
    if (data.pendingReview.includes(id) || proposedIds.includes(id)) return t('kn.proposePending')
    return t(data.promoted.includes(id) ? 'kn.proposeNew' : 'kn.propose')
  }
  const proposeButton = ({ id, title, project }: KnowledgeLibrary['rows'][number]) => (
    <Button
      size="small"
      className="mr-2.5 flex-none"
      onClick={() => setTarget({ id, title, projectId: project?.id ?? null })}
    >
      {labelOf(id)}
    </Button>
  )

  return (
    <>
      <DocumentList docs={data.rows} empty={t('kn.empty')} trailing={onProposed && proposeButton} />
      {target && (
        <ProposeKnowledgeDialog
          target={target}
          onClose={() => setTarget(null)}
          onDone={(text) => {
            setTarget(null)
            onProposed?.(target.id, text)
          }}
        />
      )}
    </>
  )
}
