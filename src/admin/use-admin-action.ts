import { errorMessage } from '@/core/errors'
import { useNamedAction } from '@/ui/use-action'

/** Several actions of which one runs at a time; `busy` is its name. `done` follows each success. */
export function useAdminAction(done: () => void, fallback = '操作失败，请重试。') {
  const { busy, error, run, setError } = useNamedAction(
    (failure) => (failure instanceof Error && errorMessage(failure)) || fallback,
  )
  const act = (name: string, task: () => Promise<unknown>) =>
    run(name, async () => {
      await task()
      done()
    })
  return { busy, error, act, setError }
}

export type AdminAction = ReturnType<typeof useAdminAction>
