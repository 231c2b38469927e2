import { useEffect, useState } from 'react'
import type { CallScene } from '@/core/api/live/interviews'
import type { LiveCall } from '@/core/api/live/live-calls'
import { BackoffPoller } from '@/core/backoff-poller'
import { isPageVisible } from '@/core/device/attention'
import { useResource } from '@/core/resource'
import { useLatest } from '@/ui/use-latest'
import { sceneNotesApi } from '../scene-notes-api'

/** A call's notes and draft, asked for again while the draft is being written. */
export function useCallScene({ id, state }: LiveCall) {
  const { data, error, reload } = useResource(`call-scene:${id}`, sceneNotesApi(id).load, {
    revision: state,
    // The card changes when its draft is written, or when a later call carries it on.
    refreshOn: ['live_call.updated'],
    minIntervalMs: 0,
    jitterMs: 0,
  })
  const latest = useLatest(data)
  // What an action has answered holds until the next load.
  const [answered, setAnswered] = useState<{ over: CallScene | null; patch: Partial<CallScene> } | null>(null)
  const scene = data && answered?.over === data ? { ...data, ...answered.patch } : data
  const isPending = scene?.requirements?.status === 'pending'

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

  function amend(patch: Partial<CallScene>): void {
    setAnswered({ over: latest.current, patch })
  }

  return { scene, failed: error !== null, reload, amend }
}
