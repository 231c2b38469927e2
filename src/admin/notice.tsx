import { useState } from 'react'
import { FieldError } from '@/ui/forms/form-field'
import { IconCheckCircle } from '@/ui/icons'
import { useAction } from '@/ui/use-action'

/** Requests that share one line for their outcome. */
export function useNotice(describe?: (failure: unknown) => string) {
  const { busy, error, run, setError } = useAction(describe)
  const [success, setSuccess] = useState<string | null>(null)

  return {
    busy,
    error,
    success,
    clear() {
      setError(null)
      setSuccess(null)
    },
    /** For texts that no longer hold. */
    retract: (...texts: string[]) => setSuccess((shown) => (shown && texts.includes(shown) ? null : shown)),
    /** Resolves to whether the action went through. */
    run(action: () => Promise<unknown>, successText: string) {
      setSuccess(null)
      return run(async () => {
        await action()
        setSuccess(successText)
      })
    },
  }
}

export type Notice = ReturnType<typeof useNotice>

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
