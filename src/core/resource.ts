import { useCallback, useEffect, useRef, useState } from 'react'
import type { EventType } from './api/events'
import { isDocumentHidden } from './device/attention'
import { errorMessage } from './errors'
import { rememberContext, useSession } from './session/session'
import { onEvent } from './transport/events'

export const RESOURCE_MIN_INTERVAL_MS = 10_000
export const RESOURCE_JITTER_MS = 1500

export interface Resource<Data> {
  data: Data | null
  error: string | null
  loading: boolean
  reload(): void
}

interface ResourceOptions {
  refreshOn?: readonly EventType[]
  minIntervalMs?: number
  jitterMs?: number
  /** Loads again at once when this changes; unlike a new key, it keeps what is shown meanwhile. */
  revision?: string | number
}

/**
 * Loads what `key` names (`null`: nothing yet) and keeps it fresh on the listed events, at a calm pace
 * and never while the page is hidden. Only the newest load of the current company is ever shown.
 */
export function useResource<Data>(
  key: string | null,
  loader: () => Promise<Data>,
  {
    refreshOn = [],
    minIntervalMs = RESOURCE_MIN_INTERVAL_MS,
    jitterMs = RESOURCE_JITTER_MS,
    revision,
  }: ResourceOptions = {},
): Resource<Data> {
  const epoch = useSession((session) => session.contextEpoch)
  const subject = key === null ? null : `${epoch}:${key}`
  const blank = { subject, data: null as Data | null, error: null as string | null, loading: subject !== null }
  const [state, setState] = useState(blank)
  // Reset while drawing, so that the old key's data isn't shown for even one frame.
  if (state.subject !== subject) setState(blank)

  const newest = useRef({ loader, number: 0, startedAt: 0 }).current
  newest.loader = loader

  const load = useCallback(
    async (silent: boolean) => {
      const number = ++newest.number
      if (subject === null) return
      const isSameContext = rememberContext()
      newest.startedAt = Date.now()
      if (!silent) setState((held) => (held.loading ? held : { ...held, loading: true }))
      let outcome: { data?: Data; error: string | null }
      try {
        outcome = { data: await newest.loader(), error: null }
      } catch (error) {
        outcome = { error: errorMessage(error) }
      }
      if (number !== newest.number || !isSameContext()) return
      setState((held) => (held.subject === subject ? { ...held, ...outcome, loading: false } : held))
    },
    [subject, newest],
  )
  const reload = useCallback(() => void load(false), [load])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new revision is a reason to load
  useEffect(reload, [reload, revision])

  const eventList = refreshOn.join()
  useEffect(() => {
    if (subject === null || !eventList) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let deferred = false
    function refresh() {
      timer = undefined
      deferred = isDocumentHidden()
      if (!deferred) void load(true)
    }
    function schedule() {
      deferred = isDocumentHidden()
      if (deferred) return
      const rest = Math.max(0, minIntervalMs - (Date.now() - newest.startedAt))
      timer ??= setTimeout(refresh, rest + Math.random() * jitterMs)
    }
    const catchUp = () => deferred && schedule()
    const stopHearing = onEvent(eventList.split(',') as EventType[], schedule)
    document.addEventListener('visibilitychange', catchUp)
    return () => {
      stopHearing()
      document.removeEventListener('visibilitychange', catchUp)
      clearTimeout(timer)
    }
  }, [subject, eventList, minIntervalMs, jitterMs, load, newest])

  const { data, error, loading } = state.subject === subject ? state : blank
  return { data, error, loading, reload }
}
