import { useEffect, useRef, useState } from 'react'
import { noteSaving } from '@/core/device/unsaved'
import { errorMessage } from '@/core/errors'
import { rememberContext } from '@/core/session/session'
import { type StatusTone, useStatusToast } from '@/core/stores/status-toast'
import { takeLostFocus } from './layers/focus'

const READING_MS = 1500
/** An answer may never come, and a dialog that waits for it must not lock anybody in. */
const HELD_MS = 10_000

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

/** Only a form's submission saves what was typed in it: other requests test or upload. */
const submittedForm = () => (window.event?.type === 'submit' ? (window.event.target as Element) : null)

/**
 * A request behind a button: whether it runs, and why it failed the last time. While it is `held`, its dialog stays.
 * `setError` is for a form's own objection, and for clearing a failure when the person edits. A failure that finds its
 * form gone is said in the passing line.
 */
export function useRequest(describe: (failure: unknown) => string = errorMessage) {
  const [busy, setBusy] = useState(false)
  const [held, setHeld] = useState(false)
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

  /** Resolves to whether it went through. `onDone` closes or opens something, unless the form has been left by then. */
  async function run<Answer>(action: () => Promise<Answer>, onDone?: (answer: Answer) => void): Promise<boolean> {
    pressed.current = document.activeElement as HTMLElement | null
    const noteSaved = noteSaving(submittedForm())
    const isSameContext = rememberContext()
    const letGo = setTimeout(setHeld, HELD_MS, false)
    setBusy(true)
    setHeld(true)
    setError(null)
    try {
      const answer = await action()
      noteSaved()
      if (!isGone.current) onDone?.(answer)
      return true
    } catch (thrown) {
      const text = describe(thrown)
      setFailure(text)
      if (!isGone.current) setError(text)
      else if (text && isSameContext()) useStatusToast.getState().show(text)
      return false
    } finally {
      clearTimeout(letGo)
      setBusy(false)
      setHeld(false)
    }
  }

  return { busy, held, error, run, setError }
}

/** Several actions of which one runs at a time; `busy` is its name. */
export function useNamedRequest(describe?: (failure: unknown) => string) {
  const action = useRequest(describe)
  // A ref, because a second press can come before the first is drawn.
  const running = useRef<string | null>(null)

  async function run<Answer>(
    name: string,
    work: () => Promise<Answer>,
    onDone?: (answer: Answer) => void,
  ): Promise<boolean> {
    if (running.current) return false
    running.current = name
    const succeeded = await action.run(work, onDone)
    running.current = null
    return succeeded
  }

  return { ...action, busy: action.busy ? running.current : null, run }
}
