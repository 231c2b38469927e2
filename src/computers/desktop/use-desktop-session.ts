import { type DesktopControlAction, desktopsApi } from '@/core/api/computers/desktops'
import { useResource } from '@/core/resource'
import { useSession } from '@/core/session/session'

export type DesktopSessionHandle = ReturnType<typeof useDesktopSession>

/** Who controls the computer, and what this person may do there. */
export function useDesktopSession(computerId: string, { agentId }: { agentId?: string; keepWatching?: boolean }) {
  const userId = useSession((session) => session.user?.id)
  const { data, reload } = useResource(`desktop:${computerId}:${agentId}`, () =>
    desktopsApi.desktop(computerId, false, agentId),
  )
  const isHuman = data?.control.controller === 'human'
  const mine = isHuman && data.control.controllerUserId === userId
  const act = async (action: DesktopControlAction) => {
    await desktopsApi.desktopControl(computerId, action, agentId)
    await reload()
  }
  return {
    access: data?.access ?? 'admin',
    lockedAppId: data?.lockedAppId,
    attention: data?.attention,
    mine,
    someoneElse: isHuman && !mine,
    mode: null as 'view' | 'control' | null,
    busy: false,
    takeControlOnly: () => act('take'),
    release: () => act('release'),
  }
}
