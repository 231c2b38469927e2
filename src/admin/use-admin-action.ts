import { errorMessage } from '@/core/errors'
import { useNamedAction } from '@/ui/use-action'

/** Several actions of which one runs at a time; `busy` is its name. `done` follows each success, and is waited for. */
export function useAdminAction(done: () => unknown, fallback = '操作失败，请重试。') {
  const { busy, error, run, setError } = useNamedAction(
    (failure) => (failure instanceof Error && errorMessage(failure)) || fallback,
  )
  const act = (name: string, task: () => Promise<unknown>) =>
    run(name, async () => {
      await task()
      await done()
    })
  return { busy, error, act, setError }
}

export type AdminAction = ReturnType<typeof useAdminAction>
