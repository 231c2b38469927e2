import type { ReactNode } from 'react'
import { joinClassNames } from '../class-names'

interface CheckboxProps {
  checked: boolean
  onCheckedChange: (checked: boolean) => void
  label?: ReactNode
  id?: string
  ariaLabel?: string
  disabled?: boolean
  className?: string
}

const boxOf = ({ id, checked, onCheckedChange, ariaLabel, disabled }: CheckboxProps) => ({
  id,
  checked,
  disabled,
  'aria-label': ariaLabel,
  onChange: (event: { target: HTMLInputElement }) => onCheckedChange(event.target.checked),
})

export function Checkbox(props: CheckboxProps) {
  return (
    <label className={joinClassNames('kv-check', props.className)}>
      <input type="checkbox" {...boxOf(props)} />
      {props.label}
    </label>
  )
}

/** A checkbox as a tile, with room to say what it does. */
export function Toggle({ description, ...props }: CheckboxProps & { description?: ReactNode }) {
  return (
    <label className={joinClassNames('kv-toggle', props.className)}>
      <input type="checkbox" {...boxOf(props)} />
      <span>
        <b className="kv-row-title">{props.label}</b>
        {description && <span className="kv-hint">{description}</span>}
      </span>
    </label>
  )
}
