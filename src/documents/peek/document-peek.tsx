import { useBaseTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { useApp } from '@/core/stores/app'
import { useDocuments } from '@/core/stores/documents'
import { IconDocument } from '@/ui/icons'
import { PeekLoading, PeekUnavailable } from './peek-frame'

export function DocumentPeekAside() {
  const t = useBaseTranslate()
  const documentId = useApp((app) => app.openDocumentId)
  const { error } = useResource('documents', useDocuments.getState().load)
  const loaded = useDocuments((documents) => documents.loaded)
  const isListed = useDocuments(({ list }) => list.some(({ id }) => id === documentId))
  const { closeDocumentPeek: onClose, setView } = useApp.getState()
  if (!documentId) return null

  const onOpenFull = () => {
    useDocuments.getState().select(documentId)
    onClose()
    setView('documents')
  }
  const notice = { icon: <IconDocument />, onClose }
  const opening = <PeekLoading {...notice} title={t('peek.openingDoc')} />
  if (isListed)
    return (
      <Slot name="DocumentEditor" props={{ documentId, variant: 'peek', onClose, onOpenFull }} fallback={opening} />
    )
  if (!loaded && !error) return opening
  return (
    <PeekUnavailable
      {...notice}
      title={t('peek.documentUnavailable')}
      detail={error ?? t('peek.documentUnavailableDetail')}
    />
  )
}
