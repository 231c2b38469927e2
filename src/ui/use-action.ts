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

  /** Resolves to whether it went through. */
  async function run(action: () => Promise<unknown>): Promise<boolean> {
    pressed.current = document.activeElement as HTMLElement | null
    setBusy(true)
    setError(null)
    try {
      await action()
      return true
    } catch (failure) {
      setError(describe(failure))
      return false
    } finally {
      setBusy(false)
    }
  }

  return { busy, error, run, setError }
}

/** Several actions of which one runs at a time; `busy` is its name. */
export function useNamedAction(describe?: (failure: unknown) => string) {
  const action = useAction(describe)
  // A ref, because a second press can come before the first is drawn.
  const running = useRef<string | null>(null)

  async function run(name: string, work: () => Promise<unknown>): Promise<boolean> {
    if (running.current) return false
    running.current = name
    const succeeded = await action.run(work)
    running.current = null
    return succeeded
  }

  return { ...action, busy: action.busy ? running.current : null, run }
}
