import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { FieldError } from '@/ui/forms/form-field'
import { IconCheckCircle } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'

/** Requests that share one line for their outcome. */
export function useNotice(describe?: (failure: unknown) => string) {
  const { busy, error, run, setError } = useRequest(describe)
  const [success, setSuccess] = useState<string | null>(null)

  return {
    busy,
    error,
    success,
    clear() {
      setError(null)
      setSuccess(null)
    },
    /** Resolves to whether the action went through. */
    run(action: () => Promise<unknown>, successText: string) {
      setSuccess(null)
      return run(action, () => setSuccess(successText))
    },
  }
}

export type Notice = ReturnType<typeof useNotice>

/** An outcome holds only of the `state` that it came with: a colleague may change that while it is still shown. */
export function useOutdating({ error, success, clear }: Notice, state: string): void {
  const outcome = error ?? success
  const known = useRef({ outcome, state })
  const forget = useEffectEvent(clear)
  useEffect(() => {
    const isOutdated = known.current.outcome === outcome && known.current.state !== state
    known.current = { outcome, state }
    if (isOutdated && outcome) forget()
  }, [outcome, state])
}

export function NoticeLine({ notice: { error, success } }: { notice: Notice }) {
  if (error) return <FieldError>{error}</FieldError>
  return (
    success && (
      <p role="status" className="kv-admin-success">
        <IconCheckCircle />
        {success}
      </p>
    )
  )
}
