// Following one employee's migration, for its page and for the platform console.
import { useRef, useState } from 'react'
import type { ComputerMigration } from '../api/employees/self-serve'
import { extendedApi } from '../api/extended'
import { errorMessage } from '../errors'
import { newClientRequestId } from '../request-key'
import { useResource } from '../resource'
import { isMigrationActive, MIGRATION_POLL_MS } from '../rules/employees/migration'
import { usePoll } from '../use-poll'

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

export interface MigrationActions {
  busy: 'cancel' | 'retry' | null
  error: string | null
  cancel(): void
  retry(): void
}

export const stripStatusSuffix = (error: unknown) => errorMessage(error).replace(/ \(\d{3}\)$/, '')

export function useMigrationActions(
  { view, set, reload }: ComputerMigrationView,
  actions = MIGRATION_ACTIONS,
): MigrationActions {
  const [state, setState] = useState<Pick<MigrationActions, 'busy' | 'error'>>({ busy: null, error: null })
  const requestIdFor = useRequestIdFor()

  async function act(busy: 'cancel' | 'retry') {
    if (!view || state.busy) return
    setState({ busy, error: null })
    try {
      set(
        (await (busy === 'cancel' ? actions.cancel(view.id) : actions.retry(view.id, requestIdFor(view.id)))).migration,
      )
      setState({ busy: null, error: null })
    } catch (error) {
      setState({ busy: null, error: stripStatusSuffix(error) })
      reload()
    }
  }

  return { ...state, cancel: () => void act('cancel'), retry: () => void act('retry') }
}

/** The same request id for as long as the subject stays the same. */
export function useRequestIdFor(): (subject: string) => string {
  const bound = useRef<{ subject: string; id: string } | null>(null)
  return (subject) => {
    if (bound.current?.subject !== subject) bound.current = { subject, id: newClientRequestId() }
    return bound.current.id
  }
}
