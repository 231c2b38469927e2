import { useEffect } from 'react'
import type { LiveConfig } from '@/core/api/live/live-calls'
import { IS_DESKTOP_SHELL, IS_NATIVE_APP, type SurfaceCapabilities, surfaceCapabilities } from '@/core/device/surface'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useSession, useUserId } from '@/core/session/session'
import { useConversation } from '@/core/stores/conversations'
import { useFeatureFlag } from '@/core/stores/features'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { useLiveConfig } from '../stores'

const LIVE_CALL_FLAG = 'kovra_live_call'

export interface CallTarget {
  agentId: string
  agentName: string
}

export interface CallTargets {
  config: LiveConfig
  /** Of all digital employees here, also those who can't be called any more. */
  names: string[]
  agents: CallTarget[]
}

interface CallFacts {
  flag: boolean
  config: LiveConfig | null
  surface: SurfaceCapabilities['surface']
  conversation: { kind: string; members: string[] } | null | undefined
  meId: string | null
  /** The digital employees among its members. */
  agentCount: number
}

function canStartLiveCall({ flag, config, surface, conversation, meId, agentCount }: CallFacts): boolean {
  if (!flag || !config?.enabled || !config.configured) return false
  if (surface === 'mobile-web' && config.mobileWeb !== true) return false
  if (surface === 'mobile-app' && config.mobile !== true) return false
  if (!meId || !conversation?.members.includes(meId) || agentCount === 0) return false
  return conversation.kind === 'group' || (conversation.kind === 'direct' && conversation.members.length === 2)
}

/** Whom the person may call from this conversation, with the settings for it; nothing where no call was ever possible. */
export function useCallTargets(conversationId: string): CallTargets | null {
  const flag = useFeatureFlag(LIVE_CALL_FLAG)
  const companyId = useSession((session) => session.activeCompanyId) ?? ''
  const config = useLiveConfig(companyId) ?? null
  const conversation = useConversation(conversationId)
  const participants = useParticipants(({ byId }) => byId)
  const isUsable = useUsableAgentFilter()
  const meId = useUserId()
  const { surface } = surfaceCapabilities(IS_DESKTOP_SHELL, IS_NATIVE_APP, useIsMobileLayout())
  useEffect(() => void (flag && companyId && useLiveConfig.ensure(companyId)), [flag, companyId])

  const employees = (conversation?.members ?? []).flatMap((id) => {
    const member = participants[id]
    return member?.kind === 'agent' ? member : []
  })
  const canCall = canStartLiveCall({ flag, config, surface, conversation, meId, agentCount: employees.length })
  if (!config || !canCall) return null
  const agents = employees
    .filter((employee) => !employee.departedAt && isUsable(employee))
    .map(({ id, name }) => ({ agentId: id, agentName: name }))
  return { config, agents, names: employees.map(({ name }) => name) }
}
