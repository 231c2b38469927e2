import { useRef } from 'react'
import { errorMessage } from '@/core/errors'
import { useAction } from '@/ui/use-action'

/** Several actions of which one runs at a time; `busy` is its name. `done` follows each success. */
export function useAdminAction(done: () => void, fallback = '操作失败，请重试。') {
  const { busy, error, run, setError } = useAction(
    (failure) => (failure instanceof Error && errorMessage(failure)) || fallback,
  )
  // A ref, because a second press can come before the first is rendered.
  const running = useRef<string | null>(null)

  async function act(name: string, task: () => Promise<unknown>): Promise<boolean> {
    if (running.current) return false
    running.current = name
    let succeeded = false
    await run(async () => {
      await task()
      succeeded = true
      done()
    })
    running.current = null
    return succeeded
  }

  return { busy: busy ? running.current : null, error, act, setError }
}

export type AdminAction = ReturnType<typeof useAdminAction>
