import type { ComponentProps, ReactNode } from 'react'
import { CardHead } from '@/ui/card'
import { joinClassNames } from '@/ui/class-names'
import { FieldError } from '@/ui/forms/form-field'
import { keepFocusWithin } from '@/ui/layers/focus'
import './employees.css'

interface SectionProps {
  icon?: ReactNode
  title: string
  count?: string | false | null
  extra?: ReactNode
  /** Without a sheet of its own: one of several on a sheet, or on the page's ground. */
  bare?: boolean
  className?: string
  children: ReactNode
}

export function Section({ icon, title, count, extra, bare, className, children }: SectionProps) {
  return (
    <section
      ref={keepFocusWithin}
      tabIndex={-1}
      aria-label={title}
      className={joinClassNames('kv-staff-section', !bare && 'kv-card kv-card-pad', className)}
    >
      <CardHead
        icon={icon}
        extra={extra}
        title={
          <>
            {title}
            {count && <small>{count}</small>}
          </>
        }
      />
      {children}
    </section>
  )
}

export const Hint = ({ className, ...line }: ComponentProps<'p'>) => (
  <p className={joinClassNames('kv-hint', className)} {...line} />
)

export const Caption = ({ children }: { children: ReactNode }) => <h3 className="kv-label-small">{children}</h3>

export const Failure = ({ error }: { error: string | null | undefined }) => error && <FieldError>{error}</FieldError>

export const PlainRowText = ({ title, meta }: { title: ReactNode; meta?: ReactNode }) => (
  <span className="kv-row-main">
    <span className="kv-cut">{title}</span>
    {meta && <span className="kv-row-meta kv-cut">{meta}</span>}
  </span>
)

interface RadioTileProps extends Pick<ComponentProps<'input'>, 'name' | 'checked' | 'disabled'> {
  title: ReactNode
  onChoose(): void
  children?: ReactNode
}

export function RadioTile({ title, onChoose, children, ...radio }: RadioTileProps) {
  return (
    <label className="kv-toggle kv-radio-tile">
      <input type="radio" {...radio} onChange={onChoose} />
      <span>
        <b className="kv-row-title">{title}</b>
        {children}
      </span>
    </label>
  )
}

/** What the person may not see is absent, not an error. */
export const isOutOfSight = ({ status }: { status?: number }) => status === 403 || status === 404

export const ScrollWell = ({
  label,
  className,
  children,
}: {
  label: string
  className?: string
  children: ReactNode
}) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex lint/a11y/useSemanticElements: the keyboard must be able to scroll it
  <div role="group" tabIndex={0} aria-label={label} className={joinClassNames('kv-staff-well', className)}>
    {children}
  </div>
)
