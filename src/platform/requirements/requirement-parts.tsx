import type { ReactNode } from 'react'
import type { DecompositionStanding } from '@/core/api/platform/requirements'
import { Pill } from '@/ui/console/pill'
import { tabStopsIn } from '@/ui/layers/focus'
import './requirements.css'

export const DecompositionPill = ({ status, finalVersion }: DecompositionStanding) =>
  status === 'final' ? (
    <Pill tone="green">已定稿 第 {finalVersion} 版</Pill>
  ) : (
    <Pill tone="gray">{finalVersion ? `草稿（上次定稿第 ${finalVersion} 版）` : '草稿'}</Pill>
  )

export const CountedHeading = ({ title, count }: { title: string; count: number }) => (
  <h3 className="kv-label-small">
    {title} <small>{count}</small>
  </h3>
)

interface ItemRowProps {
  id?: string
  line: ReactNode
  /** In small print below the line. */
  origin?: string
  /** Stands below the whole row. */
  remark?: ReactNode
  children?: ReactNode
}

/** A row that goes leaves the focus to its neighbour, so that the keyboard can work down a list. */
const passFocusOn = (row: HTMLLIElement) => () => {
  const neighbour = row.nextElementSibling ?? row.previousElementSibling
  if (neighbour && row.contains(document.activeElement)) tabStopsIn(neighbour).at(-1)?.focus({ preventScroll: true })
}

/** One item of a requirement, in a `ul`. Its controls stand at the far end. */
export const ItemRow = ({ id, line, origin, remark, children }: ItemRowProps) => (
  <li ref={passFocusOn} className="kv-need">
    {id && <code title={id}>{id}</code>}
    <p>
      {line}
      {origin && <span className="kv-row-meta">{origin}</span>}
    </p>
    {children && <div className="kv-actions">{children}</div>}
    {remark && <small>{remark}</small>}
  </li>
)
