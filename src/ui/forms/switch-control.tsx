import './switch.css'

export interface SwitchControlProps {
  on: boolean
  label: string
  disabled?: boolean
  /** Ignores presses. Unlike `disabled`, it keeps the keyboard's focus. */
  busy?: boolean
  describedBy?: string
  onChange(next: boolean): void
}

export function SwitchControl({ on, label, disabled, busy, describedBy, onChange }: SwitchControlProps) {
  return (
    <button
      type="button"
      role="switch"
      className="kv-switch-control"
      aria-checked={on}
      aria-label={label}
      aria-describedby={describedBy}
      aria-disabled={busy || undefined}
      disabled={disabled}
      onClick={() => busy || onChange(!on)}
    >
      <span className="kv-switch" />
    </button>
  )
}
