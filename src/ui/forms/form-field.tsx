import { type ReactNode, useId } from 'react'
import { joinClassNames } from '../class-names'
import { IconWarning } from '../icons'

interface FieldProps {
  label: ReactNode
  className?: string
  children: ReactNode
}

/** A caption over one control; pressing the caption focuses the control. */
export function FormField({ label, className, children }: FieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
    <label className={joinClassNames('kv-field', className)}>
      <span className="kv-label kv-secondary">{label}</span>
      {children}
    </label>
  )
}

/** A caption over several controls, which no label could wrap. */
export function FieldGroup({ label, className, children }: FieldProps) {
  const captionId = useId()
  return (
    <fieldset aria-labelledby={captionId} className={joinClassNames('kv-field', className)}>
      <span id={captionId} className="kv-label kv-secondary">
        {label}
      </span>
      {children}
    </fieldset>
  )
}

/** A field of the event editor: a small heading, a hint, then the control. */
export function EventField({ label, hint, children }: FieldProps & { hint?: ReactNode }) {
  return (
    <FieldGroup label={label} className="kv-event-field">
      {hint && <i className="kv-hint">{hint}</i>}
      {children}
    </FieldGroup>
  )
}

/** A dialog's buttons stay in sight while its body scrolls, so a failure could appear below the edge. */
function revealInDialog(error: HTMLElement | null) {
  if (error?.closest('.kv-modal-body')) error.scrollIntoView({ block: 'nearest' })
}

export function FieldError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <p ref={revealInDialog} id={id} role="alert" className="kv-error">
      <IconWarning />
      {children}
    </p>
  )
}
