import { useEffect, useState } from 'react'
import { api } from '@/core/api'
import type { GrantableRole, Member } from '@/core/api/company/companies'
import { errorMessage } from '@/core/errors'
import { useResource } from '@/core/resource'
import { onEvent } from '@/core/transport/events'

/** A company's members. What the person changes shows as soon as the server agrees, until the next list arrives. */
export function useMembers(companyId: string) {
  const { data, error, reload } = useResource(`members:${companyId}`, () => api.listWorkspaceMembers(companyId))
  const [edited, setEdited] = useState<{ from: Member[] | null; list: Member[] } | null>(null)
  const [changeError, setChangeError] = useState<string | null>(null)
  if (edited && edited.from !== data) setEdited(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refusal speaks of the list as it was
  useEffect(() => setChangeError(null), [data])

  useEffect(
    () => onEvent('workspace.membership', (event) => event.companyId === companyId && reload()),
    [companyId, reload],
  )

  async function change(memberId: string, request: () => Promise<Member[]>) {
    setChangeError(null)
    try {
      const replacement = await request()
      setEdited((held) => ({
        from: data,
        list: (held?.list ?? data ?? []).flatMap((member) => (member.id === memberId ? replacement : member)),
      }))
    } catch (failure) {
      setChangeError(errorMessage(failure))
    }
  }

  return {
    members: edited?.list ?? data,
    error: changeError ?? error,
    reload,
    setRole: (id: string, role: GrantableRole) =>
      change(id, async () => [(await api.updateWorkspaceMemberRole(companyId, id, role)).member]),
    remove: (id: string) => change(id, () => api.removeWorkspaceMember(companyId, id).then(() => [])),
  }
}
