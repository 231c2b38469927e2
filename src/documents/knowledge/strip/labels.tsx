import { useEffect } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { createSignal } from '@/core/signal'
import { useFeatureFlag } from '@/core/stores/features'
import { Badge } from '@/ui/badge'

type DocumentKnowledgeLabels = Record<'published' | 'pending', Set<string>>

const reloads = createSignal<void>('knowledge labels')

export const refreshDocumentKnowledgeLabels = () => reloads.emit()

async function loadLabels(): Promise<DocumentKnowledgeLabels> {
  const { published, pending } = await extendedApi.documentKnowledgeStates()
  return { published: new Set(published), pending: new Set(pending) }
}

export function useDocumentKnowledgeLabels(): DocumentKnowledgeLabels | null {
  const isOn = useFeatureFlag('kovra_knowledge_service')
  const { data, reload } = useResource(isOn ? 'doc-knowledge-labels' : null, loadLabels, { refreshOn: ['doc.changed'] })
  useEffect(() => reloads.on(reload), [reload])
  return data
}

export function DocumentKnowledgeTag({
  documentId,
  labels,
}: {
  documentId: string
  labels: DocumentKnowledgeLabels | null
}) {
  const t = useTranslate()
  const isPublished = labels?.published.has(documentId)
  if (!isPublished && !labels?.pending.has(documentId)) return null
  return (
    <Badge compact tone={isPublished ? 'green' : 'blue'}>
      {t(isPublished ? 'dk.badge' : 'dk.tagPending')}
    </Badge>
  )
}
