import { useEffect, useEffectEvent, useRef } from 'react'
import { useComputers } from '@/core/stores/computers'

/** Tries again once an offline computer is back: nobody should have to find that out by pressing "Reconnect". */
export function useComeback(computerId: string, retry: () => void): void {
  const isOffline = useComputers(({ byId }) => byId[computerId]?.status === 'offline')
  const wasOffline = useRef(false)
  const onBack = useEffectEvent(retry)
  useEffect(() => {
    if (wasOffline.current && !isOffline) onBack()
    wasOffline.current = isOffline
  }, [isOffline])
}
