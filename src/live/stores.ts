import { useEffect, useState } from 'react'
import type { CallRecord, LiveConfig, LiveScene } from '@/core/api/live/live-calls'
import { withEntry } from '@/core/collections'
import { LIVE_CALLS_CHANGED_EVENT, type LIVE_SCENE_RECHOOSE_EVENT } from '@/core/device/window-events'
import { onContextChange } from '@/core/session/session'
import { createStore } from '@/core/store'
import { onEvent } from '@/core/transport/events'
import { useLatest } from '@/ui/use-latest'
import { forgetSharedRequests, liveApi } from './live-api'

export const CALL_HISTORY_PAGE_SIZE = 20

/** Answers by key. Only the newest load of a key is heard; a failed one stores what `afterFailure` makes of the held answer. */
function createAnswers<Value, Args extends string[]>(
  fetch: (...args: Args) => Promise<Value>,
  afterFailure: (held?: Value) => Value,
) {
  const loads = new Map<string, Promise<Value>>()
  const useAnswers = createStore<Record<string, Value>>(() => ({}))
  const keyOf = (args: Args) => args.join('|')
  const keep = (args: Args, value: Value | undefined) =>
    useAnswers.setState((answers) => withEntry(answers, keyOf(args), value), true)

  function load(...args: Args): Promise<Value> {
    const loading = fetch(...args).catch(() => afterFailure(useAnswers.getState()[keyOf(args)]))
    loads.set(keyOf(args), loading)
    void loading.then((value) => loads.get(keyOf(args)) === loading && keep(args, value))
    return loading
  }

  onContextChange(() => {
    loads.clear()
    useAnswers.setState({}, true)
  })

  return Object.assign((...args: Args): Value | undefined => useAnswers((answers) => answers[keyOf(args)]), {
    load,
    ensure: (...args: Args) => loads.get(keyOf(args)) ?? load(...args),
    invalidate(...args: Args): void {
      keep(args, undefined)
      void load(...args)
    },
  })
}

/** By company. */
export const useLiveConfig = createAnswers<LiveConfig | null, [companyId: string]>(
  () => liveApi.config(),
  () => null,
)

export const useLiveScenes = createAnswers<LiveScene[], [agentId: string, conversationId: string]>(
  liveApi.scenes,
  (held = []) => held,
)

export const useConversationCalls = createAnswers<CallRecord[], [conversationId: string]>(
  async (conversationId) => (await liveApi.list(conversationId, { limit: CALL_HISTORY_PAGE_SIZE })).calls,
  () => [],
)

export function notifyLiveCallsChanged(conversationId: string): void {
  forgetSharedRequests()
  globalThis.window?.dispatchEvent(new CustomEvent(LIVE_CALLS_CHANGED_EVENT, { detail: conversationId }))
}

onContextChange(forgetSharedRequests)
// Otherwise a second window would go on offering a new call, or one that has ended.
onEvent('live_call.updated', ({ conversationId }) => notifyLiveCallsChanged(conversationId))

export function useConversationEvent(
  name: typeof LIVE_CALLS_CHANGED_EVENT | typeof LIVE_SCENE_RECHOOSE_EVENT,
  conversationId: string,
  listener: () => void,
): void {
  const latest = useLatest(listener)
  useEffect(() => {
    const hear = ({ detail }: CustomEvent<string>) => detail === conversationId && latest.current()
    window.addEventListener(name, hear)
    return () => window.removeEventListener(name, hear)
  }, [name, conversationId, latest])
}

/** Grows with every change of the conversation's calls. */
export function useCallsRevision(conversationId: string): number {
  const [revision, setRevision] = useState(0)
  useConversationEvent(LIVE_CALLS_CHANGED_EVENT, conversationId, () => setRevision((count) => count + 1))
  return revision
}
