import type { ReactNode } from 'react'
import './page-head.css'

/** A page's title and the line below it; its actions stand at the far end. */
export function PageHead({ title, sub, children }: { title: ReactNode; sub?: ReactNode; children?: ReactNode }) {
  return (
    <header className="kv-page-head">
      <div>
        <h1>{title}</h1>
        {sub && <p>{sub}</p>}
      </div>
      {children && <div className="kv-actions">{children}</div>}
    </header>
  )
}

/** Filters above a table or a list: a search, chips or segments, and `end` at the far side. */
export function Toolbar({ children, end }: { children: ReactNode; end?: ReactNode }) {
  return (
    <div className="kv-toolbar">
      {children}
      {end && <div className="kv-actions ml-auto">{end}</div>}
    </div>
  )
}
