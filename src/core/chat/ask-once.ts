// Rows come and go as a conversation scrolls, so what was asked for in vain is remembered here and not by them.
import { useEffect, useEffectEvent } from 'react'
import { onContextChange, rememberContext } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'

/** A row that flies past, or half an id in a text that streams in, is gone again before it has asked. */
const SETTLE_MS = 80

const running = new Set<string>()
const useSpent = createStore<ReadonlySet<string>>(() => new Set())

const forgetSpent = () => useSpent.setState(new Set(), true)

onContextChange(() => {
  running.clear()
  forgetSpent()
})
// What failed may have failed for the outage.
onEvent('hello', forgetSpent)

/**
 * Loads a missing thing once, however many ask under its key, and says when that was in vain. A store that may
 * drop the thing again tells by `arrived` that the key can be used anew.
 */
export function useAskOnce(
  key: string,
  missing: boolean,
  load: () => Promise<unknown>,
  arrived = () => false,
): boolean {
  const spent = useSpent((keys) => keys.has(key))

  const ask = useEffectEvent(async (askedKey: string) => {
    if (running.has(askedKey) || useSpent.getState().has(askedKey)) return
    const isSameContext = rememberContext()
    running.add(askedKey)
    await load().catch(() => {})
    if (!isSameContext()) return
    running.delete(askedKey)
    if (!arrived()) useSpent.setState((keys) => new Set(keys).add(askedKey), true)
  })

  useEffect(() => {
    if (!missing || spent) return
    const timer = setTimeout(() => ask(key), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [key, missing, spent])

  return missing && spent
}
