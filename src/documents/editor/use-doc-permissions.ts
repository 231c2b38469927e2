import { useEffect, useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { DocumentPermissions } from '@/core/api/knowledge/documents'
import { useResource } from '@/core/resource'
import { useDocuments } from '@/core/stores/documents'
import { toastFailure } from '@/core/stores/status-toast'
import { onEvent } from '@/core/transport/events'
import { useLatest } from '@/ui/use-latest'
import type { DocumentSyncSession } from '../sync/session'

export const useDocPermissions = (documentId: string) =>
  useResource(`doc-permissions:${documentId}`, () => extendedApi.documentPermissions(documentId), {
    refreshOn: ['doc.changed'],
  })

/** A refusal outranks the permissions that were known before it, and is lifted only by newer ones. */
export function useEditRight(documentId: string, session: DocumentSyncSession) {
  const { data: permissions, error, reload } = useDocPermissions(documentId)
  const known = useLatest(permissions)
  const [refusal, setRefusal] = useState<{ despite: DocumentPermissions | null } | null>(null)

  useEffect(
    () =>
      onEvent('doc.error', (event) => {
        if (event.documentId !== documentId || !['read_only', 'not_found'].includes(event.error)) return
        // Whoever has lost sight of a document hears no more of it, so the list wouldn't notice by itself.
        if (event.error === 'not_found') useDocuments.getState().reload().catch(toastFailure)
        setRefusal({ despite: known.current })
        reload()
      }),
    [documentId, known, reload],
  )

  const isLifted = refusal !== null && permissions !== refusal.despite && permissions?.canEdit === true
  useEffect(() => {
    if (!isLifted) return
    setRefusal(null)
    // Every later change builds on the refused one, so that must reach the server first.
    session.resync()
  }, [isLifted, session])

  return {
    permissions,
    /** Without an answer everyone may write, until the server refuses it. */
    isKnown: permissions !== null || error !== null,
    refused: refusal !== null,
    readOnly: refusal !== null || permissions?.canEdit === false,
  }
}
