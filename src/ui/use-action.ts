import { useEffect, useRef, useState } from 'react'
import { errorMessage } from '@/core/errors'
import { rememberContext } from '@/core/session/session'
import { type StatusTone, useStatusToast } from '@/core/stores/status-toast'
import { takeLostFocus } from './layers/focus'

const READING_MS = 1500

/** A text whose place went before anybody could read it is said again, in the passing line. */
export function useSaid(text: string | null, tone?: StatusTone): void {
  const said = useRef({ text, at: 0, isCurrent: rememberContext() })
  useEffect(() => {
    said.current = { text, at: Date.now(), isCurrent: rememberContext() }
  }, [text])
  useEffect(
    () => () => {
      const { text, at, isCurrent } = said.current
      if (text && Date.now() - at < READING_MS && isCurrent()) useStatusToast.getState().show(text, tone)
    },
    [tone],
  )
}

/**
 * A request behind a button: whether it runs, and why it failed the last time.
 * `setError` is for a form's own objection, and for clearing a failure when the person edits. A failure that finds its
 * form gone is said in the passing line.
 */
export function useAction(describe: (failure: unknown) => string = errorMessage) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [failure, setFailure] = useState<string | null>(null)
  // A control that is disabled meanwhile loses the focus with that.
  const pressed = useRef<HTMLElement | null>(null)
  useEffect(() => {
    if (!busy) takeLostFocus(pressed.current)
  }, [busy])
  // A form's own objection ("Choose…") means nothing once the form has been left.
  useSaid(error === failure ? error : null)
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])

  /** Resolves to whether it went through. */
  async function run(action: () => Promise<unknown>): Promise<boolean> {
    pressed.current = document.activeElement as HTMLElement | null
    const isSameContext = rememberContext()
    setBusy(true)
    setError(null)
    try {
      await action()
      return true
    } catch (thrown) {
      const text = describe(thrown)
      setFailure(text)
      if (!isGone.current) setError(text)
      else if (text && isSameContext()) useStatusToast.getState().show(text)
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
