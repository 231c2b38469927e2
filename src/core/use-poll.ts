import { useEffect, useRef } from 'react'
import { isDocumentHidden } from './device/attention'

interface PollOptions {
  /** Also ticks as the page comes back into sight. */
  onVisible?: boolean
  whileHidden?: boolean
}

/** Calls `tick` at every interval, as a rule only while the page is in sight. */
export function usePoll(running: boolean, intervalMs: number, tick: () => void, options: PollOptions = {}): void {
  const { onVisible, whileHidden } = options
  const newest = useRef(tick)
  newest.current = tick
  useEffect(() => {
    if (!running) return
    const tickIfDue = () => (whileHidden || !isDocumentHidden()) && newest.current()
    const timer = setInterval(tickIfDue, intervalMs)
    if (onVisible) document.addEventListener('visibilitychange', tickIfDue)
    return () => {
      clearInterval(timer)
      document.removeEventListener('visibilitychange', tickIfDue)
    }
  }, [running, intervalMs, onVisible, whileHidden])
}
