import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { isPageVisible, onAttentionChange } from '@/core/device/attention'

/** Ends a notice once it has stood in sight for so long. On a hidden page nobody has read it. */
export function usePassing(notice: unknown, forMs: number, end: () => void): void {
  const isInSight = useSyncExternalStore(onAttentionChange, isPageVisible) && Boolean(notice)
  const pass = useEffectEvent(end)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another notice gets its own time
  useEffect(() => {
    if (!isInSight) return
    const timer = setTimeout(() => pass(), forMs)
    return () => clearTimeout(timer)
  }, [notice, isInSight, forMs])
}
