import { useState } from 'react'
import { errorMessage } from '@/core/errors'

/**
 * A request behind a button: whether it runs, and why it failed the last time.
 * `setError` is for a form's own objection, and for clearing a failure when the person edits.
 */
export function useAction(describe: (failure: unknown) => string = errorMessage) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)

  async function run(action: () => Promise<unknown>): Promise<void> {
    setBusy(true)
    setError(null)
    try {
      await action()
    } catch (failure) {
      setError(describe(failure))
    } finally {
      setBusy(false)
    }
  }

  return { busy, error, run, setError }
}
