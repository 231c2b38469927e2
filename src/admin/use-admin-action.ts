import { errorMessage } from '@/core/errors'
import { useNamedRequest } from '@/ui/use-request'

/** Several actions of which one runs at a time; `busy` is its name. `done` follows each success, and is waited for. */
export function useAdminAction(done: () => unknown, fallback = '操作失败，请重试。') {
  const { run, ...action } = useNamedRequest(
    (failure) => (failure instanceof Error && errorMessage(failure)) || fallback,
  )
  const act = (name: string, task: () => Promise<unknown>) =>
    run(name, async () => {
      await task()
      await done()
    })
  return { ...action, act }
}

export type AdminAction = ReturnType<typeof useAdminAction>
