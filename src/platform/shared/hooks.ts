// How the console's screens load and act. All but `useAnswer` word a failure by its error catalogue.
import { useState } from 'react'
import { type Resource, useResource } from '@/core/resource'
import { useNamedRequest, useSaid } from '@/ui/use-request'
import { describeError } from './error-catalogue'

export const describeLoadError = ({ error, code }: Pick<Resource<unknown>, 'error' | 'code'>) =>
  error && describeError(Object.assign(new Error(error), { code }))

/** What a request answers. Other arguments ask anew. */
export const useAnswer = <Args extends unknown[], Data>(request: (...args: Args) => Promise<Data>, ...args: Args) =>
  useResource(JSON.stringify(args), () => request(...args))

/** Loads again when a dependency changes, and keeps what it shows meanwhile. */
export function useLoad<Data>(loader: () => Promise<Data>, dependencies: readonly unknown[]): Resource<Data> {
  const resource = useResource('load', loader, { revision: JSON.stringify(dependencies) })
  return { ...resource, error: resource.loading ? null : describeLoadError(resource) }
}

/** One action at a time. `busy` is the label of the one that runs, and `run` says whether it succeeded. */
export function useAction(describe = describeError) {
  const action = useNamedRequest(describe)
  const [notice, setNotice] = useState<string | null>(null)
  useSaid(notice, 'neutral')

  const run = (label: string, work: () => Promise<unknown>, success?: string) =>
    action.run(label, async () => {
      setNotice(null)
      await work()
      if (success) setNotice(success)
    })

  return { ...action, notice, setNotice, run }
}

export type ConsoleAction = ReturnType<typeof useAction>
