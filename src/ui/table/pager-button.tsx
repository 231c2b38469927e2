import type { ComponentProps } from 'react'
import './pager.css'

/** Not `disabled` to the browser, which would take the keyboard's focus away with every page that loads. */
export function PagerButton({ disabled, onClick, ...button }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      className="kv-btn kv-btn-small"
      aria-disabled={disabled}
      onClick={disabled ? undefined : onClick}
      {...button}
    />
  )
}
