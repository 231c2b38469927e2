import { useEffect, useRef, useState } from 'react'
import { errorMessage } from '@/core/errors'
import { takeLostFocus } from './layers/focus'

/**
 * A request behind a button: whether it runs, and why it failed the last time.
 * `setError` is for a form's own objection, and for clearing a failure when the person edits.
 */
export function useAction(describe: (failure: unknown) => string = errorMessage) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  // A control that is disabled meanwhile loses the focus with that.
  const pressed = useRef<HTMLElement | null>(null)
  useEffect(() => {
    if (!busy) takeLostFocus(pressed.current)
  }, [busy])

  async function run(action: () => Promise<unknown>): Promise<void> {
    pressed.current = document.activeElement as HTMLElement | null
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
