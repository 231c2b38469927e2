// The app's resource and action hooks, worded by the console's error catalogue.
import { useRef, useState } from 'react'
import { type Resource, useResource } from '@/core/resource'
import { useAction as usePlainAction } from '@/ui/use-action'
import { describeError } from './error-catalogue'

/** Loads again when a dependency changes, and keeps what it shows meanwhile. */
export function useLoad<Data>(loader: () => Promise<Data>, dependencies: readonly unknown[]): Resource<Data> {
  const resource = useResource('load', loader, { revision: JSON.stringify(dependencies) })
  const { error, code, loading } = resource
  return { ...resource, error: error && !loading ? describeError(Object.assign(new Error(error), { code })) : null }
}

/** One action at a time. `busy` is the label of the one that runs, and `run` says whether it succeeded. */
export function useAction(describe = describeError) {
  const action = usePlainAction(describe)
  const running = useRef<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)

  async function run(label: string, work: () => Promise<unknown>, success?: string): Promise<boolean> {
    if (running.current) return false
    running.current = label
    setNotice(null)
    let succeeded = false
    await action.run(async () => {
      await work()
      succeeded = true
      if (success) setNotice(success)
    })
    running.current = null
    return succeeded
  }

  return { ...action, busy: action.busy ? running.current : null, notice, setNotice, run }
}

export type ConsoleAction = ReturnType<typeof useAction>
