import { type ReactNode, useId } from 'react'

interface EventFieldProps {
  label: string
  hint?: string
  /** A checkbox at the end of the heading's line. */
  toggle?: ReactNode
  children?: ReactNode
}

export function EventField({ label, hint, toggle, children }: EventFieldProps) {
  const id = useId()
  return (
    <fieldset className="kv-event-field" aria-labelledby={id} aria-describedby={hint && `${id}-hint`}>
      <header>
        <p>
          <b id={id}>{label}</b>
          <span id={`${id}-hint`}>{hint}</span>
        </p>
        {toggle}
      </header>
      {children}
    </fieldset>
  )
}
