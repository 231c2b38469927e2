import type { ReactNode } from 'react'

/** The two lines in the middle of a `kv-row`. */
export function RowText({ title, meta }: { title: ReactNode; meta?: string }) {
  return (
    <span className="kv-row-main">
      <span className="kv-row-title kv-cut">{title}</span>
      {meta && <span className="kv-row-meta kv-cut">{meta}</span>}
    </span>
  )
}
