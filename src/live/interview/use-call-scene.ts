import { useEffect } from 'react'
import type { CallScene } from '@/core/api/live/interviews'
import type { LiveCall } from '@/core/api/live/live-calls'
import { BackoffPoller } from '@/core/backoff-poller'
import { isPageVisible } from '@/core/device/attention'
import { useResource } from '@/core/resource'
import { useLatest } from '@/ui/use-latest'
import { sceneNotesApi } from '../scene-notes-api'

/** A call's notes and draft, asked for again while the draft is being written. */
export function useCallScene({ id, state }: LiveCall) {
  const { data, error, reload, replace } = useResource(`call-scene:${id}`, sceneNotesApi(id).load, {
    revision: state,
    // The card changes when its draft is written, or when a later call carries it on.
    refreshOn: ['live_call.updated'],
    minIntervalMs: 0,
    jitterMs: 0,
  })
  const latest = useLatest(data)
  const isPending = data?.requirements?.status === 'pending'

  useEffect(() => {
    if (!isPending) return
    const poller = BackoffPoller({
      visible: isPageVisible(),
      async run() {
        reload()
        return 'continue'
      },
    })
    const follow = () => poller.setVisible(isPageVisible())
    poller.start()
    document.addEventListener('visibilitychange', follow)
    return () => {
      poller.stop()
      document.removeEventListener('visibilitychange', follow)
    }
  }, [isPending, reload])

  /** Takes in what an action has answered. */
  function amend(patch: Partial<CallScene>): void {
    if (latest.current) replace({ ...latest.current, ...patch })
  }

  return { scene: data, failed: error !== null, reload, amend }
}
