import type { ReactNode } from 'react'
import { joinClassNames } from '../class-names'
import './facts.css'

/** Labels and their values, each a `Fact`. With `pairs`, two stand in a row where there is room. */
export function Facts({ pairs, className, children }: { pairs?: boolean; className?: string; children: ReactNode }) {
  return <dl className={joinClassNames('kv-facts', pairs && 'kv-facts-pairs', className)}>{children}</dl>
}

/** A missing value is drawn as "—"; a zero is a zero. */
export function Fact({ label, children }: { label: ReactNode; children?: ReactNode }) {
  return (
    <>
      <dt>{label}</dt>
      <dd>{children ?? <span className="kv-none">—</span>}</dd>
    </>
  )
}
