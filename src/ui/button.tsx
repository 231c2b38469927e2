import type { ComponentProps, ReactNode } from 'react'
import { joinClassNames } from './class-names'

const VARIANTS = {
  plain: '',
  primary: 'kv-btn-primary',
  ghost: 'kv-btn-ghost',
  danger: 'kv-btn-danger',
  'ghost-danger': 'kv-btn-ghost kv-btn-danger',
}
const SIZES = { normal: '', small: 'kv-btn-small', wide: 'kv-btn-wide' }

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTS
  size?: keyof typeof SIZES
  icon?: ReactNode
  /** Shows a spinner and ignores presses. Unlike `disabled`, it keeps the keyboard's focus. */
  busy?: boolean
}

export function Button({ variant = 'plain', size = 'normal', icon, busy, children, ...button }: ButtonProps) {
  return (
    <button
      type="button"
      {...button}
      {...(busy && BUSY)}
      className={joinClassNames('kv-btn', VARIANTS[variant], SIZES[size], button.className)}
    >
      {busy ? <Spinner /> : icon}
      {children}
    </button>
  )
}

interface IconButtonProps extends ComponentProps<'button'> {
  /** The accessible name, and the hint under the pointer. */
  label: string
  busy?: boolean
}

export function IconButton({ label, busy, children, ...button }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      {...button}
      {...(busy && BUSY)}
      className={joinClassNames('kv-icon-btn', button.className)}
    >
      {busy ? <Spinner /> : children}
    </button>
  )
}

export const Spinner = () => <span className="kv-spinner" aria-hidden />

// Preventing the click also keeps Enter in a field from submitting its form a second time.
const BUSY: ComponentProps<'button'> = {
  'aria-busy': true,
  'aria-disabled': true,
  onClick: (event) => event.preventDefault(),
}

/** An action that reads as a link in a line of text. */
export const LinkButton = (button: ComponentProps<'button'>) => <button type="button" className="kv-link" {...button} />
