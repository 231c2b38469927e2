import { desktopsApi } from '@/core/api/computers/desktops'
import { useResource } from '@/core/resource'

/** Whether this person may see the computer's desktop; `null` while that isn't known. */
export function useHasDesktop(computerId: string | null | undefined, agentId?: string): boolean | null {
  const { data, error } = useResource(computerId ? `has-desktop:${computerId}:${agentId}` : null, () =>
    desktopsApi.desktop(computerId ?? '', false, agentId),
  )
  if (!computerId || error) return false
  return data ? true : null
}
