import { useState } from 'react'
import { api } from '@/core/api'
import { useBaseTranslate } from '@/core/i18n'
import { runIfContextUnchanged, useSession } from '@/core/session/session'
import { workspaceErrorText } from '@/core/stores/company-role'

export type WorkspaceCreation = ReturnType<typeof useWorkspaceCreation>

/** Outlives the menu: a press beside it neither loses the name nor allows a second request. */
export function useWorkspaceCreation() {
  const t = useBaseTranslate()
  const [name, setName] = useState('')
  const [busy, setBusy] = useState(false)

  /** Resolves to the reason of a failure. */
  async function create(): Promise<string | null> {
    setBusy(true)
    try {
      await runIfContextUnchanged(() => api.createCompany(name.trim()), useSession.getState().addCompany)
      setName('')
      return null
    } catch (error) {
      return workspaceErrorText(error, t)
    } finally {
      setBusy(false)
    }
  }

  return { name, setName, busy, create }
}
