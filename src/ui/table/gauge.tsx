import type { ComponentProps, ReactNode } from 'react'
import { ProgressBar } from '../progress-bar'
import './gauge.css'

interface GaugeProps extends Pick<ComponentProps<typeof ProgressBar>, 'percent' | 'tone'> {
  value: ReactNode
  note?: ReactNode
}

/** A number and its meter in one cell. Without a `percent` there is no meter: unknown is not empty. */
export function Gauge({ value, percent, tone, note }: GaugeProps) {
  return (
    <span className="kv-gauge">
      <span>{value}</span>
      {percent !== undefined && <ProgressBar percent={percent} tone={tone} />}
      {note && <small>{note}</small>}
    </span>
  )
}
