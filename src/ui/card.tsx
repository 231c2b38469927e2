import type { ComponentProps, ReactNode } from 'react'
import type { Tone } from '@/core/rules/tone'
import { joinClassNames } from './class-names'
import { IconArrowRight } from './icons'

export function Card({ pad = true, className, ...section }: ComponentProps<'section'> & { pad?: boolean }) {
  return <section className={joinClassNames('kv-card', pad && 'kv-card-pad', className)} {...section} />
}

interface CardHeadProps {
  icon?: ReactNode
  title: ReactNode
  action?: { label: string; onClick(): void }
  extra?: ReactNode
}

export function CardHead({ icon, title, action, extra }: CardHeadProps) {
  return (
    <header className="kv-card-head">
      <h2 className="kv-card-title">
        {icon}
        {title}
      </h2>
      <div className="kv-actions">
        {extra}
        {action && (
          <button type="button" className="kv-more" onClick={() => action.onClick()}>
            {action.label}
            <IconArrowRight />
          </button>
        )}
      </div>
    </header>
  )
}

interface StatTileProps {
  icon?: ReactNode
  tone: Tone
  label: string
  value: ReactNode
  unit?: string
  foot?: ReactNode
}

/** A headline number on its horizon. Several stand side by side in a `kv-stats`. */
export function StatTile({ icon, tone, label, value, unit, foot }: StatTileProps) {
  return (
    <section className="kv-card kv-stat">
      <span className={`kv-stat-icon kv-tone-${tone}`}>{icon}</span>
      <span className="kv-stat-label">{label}</span>
      <span className="whitespace-nowrap">
        <b className="kv-stat-value">{value}</b>
        {unit && <span className="kv-stat-unit">{unit}</span>}
      </span>
      <span className="kv-stat-foot kv-cut" title={typeof foot === 'string' ? foot : undefined}>
        {foot}
      </span>
    </section>
  )
}
