import { type ReactNode, useId } from 'react'
import { joinClassNames } from '../class-names'
import { IconWarning } from '../icons'
import { FieldContext } from './field-context'

interface FieldProps {
  label: ReactNode
  hint?: ReactNode
  /** Marks the control as invalid, and is read out with it. */
  error?: ReactNode
  className?: string
  children: ReactNode
}

/** What stands below a control, and the attribute that ties the control to it. */
function useNotes({ hint, error }: Pick<FieldProps, 'hint' | 'error'>) {
  const id = useId()
  const describedBy = [error && `${id}-error`, hint && `${id}-hint`].filter(Boolean).join(' ') || undefined
  const notes = (
    <>
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
      {hint && (
        <p id={`${id}-hint`} className="kv-hint">
          {hint}
        </p>
      )}
    </>
  )
  return { describedBy, notes }
}

/** A caption over one control, with its hint and error below. Pressing the caption focuses the control. */
export function FormField({ label, hint, error, className, children }: FieldProps) {
  const { describedBy, notes } = useNotes({ hint, error })
  return (
    <div className={joinClassNames('kv-field', className)}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the child */}
      <label className="kv-field">
        <span className="kv-label kv-secondary">{label}</span>
        <FieldContext value={{ 'aria-describedby': describedBy, 'aria-invalid': error ? true : undefined }}>
          {children}
        </FieldContext>
      </label>
      {notes}
    </div>
  )
}

/** A caption over several controls, which no label could wrap. */
export function FieldGroup({ label, hint, error, className, children }: FieldProps) {
  const captionId = useId()
  const { describedBy, notes } = useNotes({ hint, error })
  return (
    <fieldset
      aria-labelledby={captionId}
      aria-describedby={describedBy}
      className={joinClassNames('kv-field', className)}
    >
      <span id={captionId} className="kv-label kv-secondary">
        {label}
      </span>
      {children}
      {notes}
    </fieldset>
  )
}

/** A dialog's buttons stay in sight while its body scrolls, so a failure could appear below the edge. */
function revealInDialog(error: HTMLElement | null) {
  if (error?.closest('.kv-modal-body, .kv-popover')) error.scrollIntoView({ block: 'nearest' })
}

export function FieldError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <p ref={revealInDialog} id={id} role="alert" className="kv-error">
      <IconWarning />
      {children}
    </p>
  )
}
