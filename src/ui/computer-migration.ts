// Following one employee's migration, for its page and for the platform console.
import { useRef } from 'react'
import type { ComputerMigration } from '@/core/api/employees/self-serve'
import { extendedApi } from '@/core/api/extended'
import { errorMessage } from '@/core/errors'
import { newClientRequestId } from '@/core/request-key'
import { useResource } from '@/core/resource'
import { isMigrationActive, MIGRATION_POLL_MS } from '@/core/rules/employees/migration'
import { usePoll } from '@/core/use-poll'
import { useNamedRequest } from './use-request'

interface ComputerMigrationView {
  view: ComputerMigration | null
  loaded: boolean
  error: string | null
  /** Takes the answer of an action, and drops every load that is still under way. */
  set(migration: ComputerMigration): void
  reload(): void
}

export function useComputerMigrationView(
  key: string | null,
  load: () => Promise<{ migration: ComputerMigration | null }>,
): ComputerMigrationView {
  const { data, error, loading, reload, replace } = useResource(key, load)
  const view = data?.migration ?? null
  usePoll(isMigrationActive(view), MIGRATION_POLL_MS, () => loading || reload(), { onVisible: true })
  const loaded = key === null || data !== null
  return { view, loaded, error, reload, set: (migration) => replace({ migration }) }
}

export const useCurrentComputerMigration = (agentId: string, enabled: boolean) =>
  useComputerMigrationView(enabled ? `computer-migration:${agentId}` : null, () =>
    extendedApi.currentComputerMigration(agentId),
  )

const MIGRATION_ACTIONS = {
  cancel: extendedApi.cancelComputerMigration,
  retry: extendedApi.retryComputerMigration,
}

export const stripStatusSuffix = (error: unknown) => errorMessage(error).replace(/ \(\d{3}\)$/, '')

export type MigrationActions = ReturnType<typeof useMigrationActions>

export function useMigrationActions({ view, set, reload }: ComputerMigrationView, actions = MIGRATION_ACTIONS) {
  const { busy, error, run } = useNamedRequest(stripStatusSuffix)
  const requestIdFor = useRequestIdFor()

  async function act(name: 'cancel' | 'retry', send: (id: string) => Promise<{ migration: ComputerMigration }>) {
    if (!view || busy) return
    const succeeded = await run(name, async () => set((await send(view.id)).migration))
    if (!succeeded) reload()
  }

  return {
    busy,
    error,
    cancel: () => void act('cancel', actions.cancel),
    retry: () => void act('retry', (id) => actions.retry(id, requestIdFor(id))),
  }
}

/** The same request id for as long as the subject stays the same. */
export function useRequestIdFor(): (subject: string) => string {
  const bound = useRef<{ subject: string; id: string } | null>(null)
  return (subject) => {
    if (bound.current?.subject !== subject) bound.current = { subject, id: newClientRequestId() }
    return bound.current.id
  }
}
