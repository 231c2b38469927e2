import { useCallback, useEffect, useRef, useState } from 'react'
import type { EventType } from './api/events'
import { isDocumentHidden } from './device/attention'
import { errorMessage } from './errors'
import { useLocaleCode } from './i18n'
import { rememberContext, useSession } from './session/session'
import { errorCode, errorStatus } from './transport/api-error'
import { onEvent } from './transport/events'

const RESOURCE_MIN_INTERVAL_MS = 10_000
const RESOURCE_JITTER_MS = 1500

export interface Resource<Data> {
  data: Data | null
  /** The newest load's failure, for a person to read. */
  error: string | null
  /** Its HTTP status and the server's code; neither when no answer came. */
  status?: number
  code?: string
  loading: boolean
  /** Resolves once the newest load has ended, also in a failure: a button that waits comes back with the new data. */
  reload(): Promise<void>
  /** Takes the answer to a change, which is newer than that of any load on its way. */
  replace(data: Data): void
}

type Failure = { error: unknown } | null

interface ResourceOptions {
  refreshOn?: readonly EventType[]
  /** `false` for what must not change under a person's hands: then "hello" only repeats a load that failed. */
  refreshOnHello?: boolean
  minIntervalMs?: number
  jitterMs?: number
  /** Loads again at once when this changes; unlike a new key, it keeps what is shown meanwhile. */
  revision?: string | number
}

/**
 * Loads what `key` names (`null`: nothing yet) and keeps it fresh on the listed events and on "hello" (events may have been
 * missed), at a calm pace and never while the page is hidden. Only the newest load of the current company is ever shown.
 */
export function useResource<Data>(
  key: string | null,
  loader: () => Promise<Data>,
  {
    refreshOn = [],
    refreshOnHello = true,
    minIntervalMs = RESOURCE_MIN_INTERVAL_MS,
    jitterMs = RESOURCE_JITTER_MS,
    revision,
  }: ResourceOptions = {},
): Resource<Data> {
  const epoch = useSession((session) => session.contextEpoch)
  const subject = key === null ? null : `${epoch}:${key}`
  const blank = { subject, data: null as Data | null, failure: null as Failure, loading: subject !== null }
  const [state, setState] = useState(blank)
  // Reset while drawing, so that the old key's data isn't shown for even one frame.
  if (state.subject !== subject) setState(blank)

  const newest = useRef({ loader, number: 0, startedAt: 0, failed: false, running: Promise.resolve() }).current
  newest.loader = loader

  const load = useCallback(
    async (silent: boolean): Promise<void> => {
      const number = ++newest.number
      if (subject === null) return
      const isSameContext = rememberContext()
      newest.startedAt = Date.now()
      if (!silent) setState((held) => (held.loading ? held : { ...held, loading: true }))
      let outcome: { data?: Data; failure: Failure }
      try {
        outcome = { data: await newest.loader(), failure: null }
      } catch (error) {
        outcome = { failure: { error } }
      }
      if (number !== newest.number) return newest.running
      if (!isSameContext()) return
      newest.failed = outcome.failure !== null
      setState((held) => (held.subject === subject ? { ...held, ...outcome, loading: false } : held))
    },
    [subject, newest],
  )
  const start = useCallback((silent: boolean) => (newest.running = load(silent)), [load, newest])
  const reload = useCallback(() => start(false), [start])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new revision is a reason to load
  useEffect(() => void reload(), [reload, revision])

  const replace = useCallback(
    (data: Data) => {
      newest.number++
      // An overtaken load ends with what runs now, which must not be itself.
      newest.running = Promise.resolve()
      setState((held) => (held.subject === subject ? { subject, data, failure: null, loading: false } : held))
    },
    [subject, newest],
  )

  const eventList = refreshOn.join()
  useEffect(() => {
    if (subject === null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let deferred = false
    function refresh() {
      timer = undefined
      deferred = isDocumentHidden()
      if (!deferred) void start(true)
    }
    function schedule() {
      deferred = isDocumentHidden()
      if (deferred) return
      const rest = Math.max(0, minIntervalMs - (Date.now() - newest.startedAt))
      timer ??= setTimeout(refresh, rest + Math.random() * jitterMs)
    }
    const catchUp = () => deferred && schedule()
    const stopHearing = onEvent(eventList.split(',').filter(Boolean) as EventType[], schedule)
    // The server is back: a screen that shows a failure need not wait its turn.
    const stopGreeting = onEvent('hello', () => {
      if (newest.failed) void start(true)
      else if (refreshOnHello) schedule()
    })
    document.addEventListener('visibilitychange', catchUp)
    return () => {
      stopHearing()
      stopGreeting()
      document.removeEventListener('visibilitychange', catchUp)
      clearTimeout(timer)
    }
  }, [subject, eventList, refreshOnHello, minIntervalMs, jitterMs, start, newest])

  // The failure's text follows a change of language.
  useLocaleCode()
  const { data, failure, loading } = state.subject === subject ? state : blank
  const error = failure && errorMessage(failure.error)
  return { data, error, status: errorStatus(failure?.error), code: errorCode(failure?.error), loading, reload, replace }
}
