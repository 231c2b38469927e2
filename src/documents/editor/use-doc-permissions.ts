import { useEffect, useState } from 'react'
import { type DocumentPermissions, documentSettingsApi } from '@/core/api/knowledge/documents'
import { useResource } from '@/core/resource'
import { onEvent } from '@/core/transport/events'
import { useLatest } from '@/ui/use-latest'
import type { DocumentSyncSession } from '../sync/session'

export const useDocPermissions = (documentId: string) =>
  useResource(`doc-permissions:${documentId}`, () => documentSettingsApi.documentPermissions(documentId), {
    refreshOn: ['doc.changed'],
  })

/** A refusal outranks the permissions that were known before it, and is lifted only by newer ones. */
export function useEditRight(documentId: string, session: DocumentSyncSession) {
  const { data: permissions, reload } = useDocPermissions(documentId)
  const known = useLatest(permissions)
  const [refusal, setRefusal] = useState<{ despite: DocumentPermissions | null } | null>(null)

  useEffect(
    () =>
      onEvent('doc.error', (event) => {
        if (event.documentId !== documentId || event.error !== 'read_only') return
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

  return { permissions, refused: refusal !== null, readOnly: refusal !== null || permissions?.canEdit === false }
}
