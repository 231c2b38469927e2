import { useEffect, useRef } from 'react'
import { isDocumentHidden } from './device/attention'

/** Calls `tick` at every interval while the page is in sight; with `onVisible` also as it comes back. */
export function usePoll(running: boolean, intervalMs: number, tick: () => void, { onVisible = false } = {}): void {
  const newest = useRef(tick)
  newest.current = tick
  useEffect(() => {
    if (!running) return
    const tickInSight = () => isDocumentHidden() || newest.current()
    const timer = setInterval(tickInSight, intervalMs)
    if (onVisible) document.addEventListener('visibilitychange', tickInSight)
    return () => {
      clearInterval(timer)
      document.removeEventListener('visibilitychange', tickInSight)
    }
  }, [running, intervalMs, onVisible])
}
