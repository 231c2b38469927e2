import { useState } from 'react'
import { api } from '@/core/api'
import { useBaseTranslate } from '@/core/i18n'
import { runIfContextUnchanged, useSession } from '@/core/session/session'
import { workspaceErrorText } from '@/core/stores/company-role'
import { useRequest } from '@/ui/use-request'

export type WorkspaceCreation = ReturnType<typeof useWorkspaceCreation>

/** Outlives the menu: a press beside it neither loses the name nor allows a second request. */
export function useWorkspaceCreation() {
  const t = useBaseTranslate()
  const [name, setName] = useState('')
  const { run, ...action } = useRequest((failure) => workspaceErrorText(failure, t))

  const create = (onCreated: () => void) =>
    run(async () => {
      if (!(await (await import('../entry/account-switch')).mayLeaveCompany())) return
      await runIfContextUnchanged(() => api.createCompany(name.trim()), useSession.getState().addCompany)
      setName('')
      onCreated()
    })

  return { name, setName, create, ...action }
}
