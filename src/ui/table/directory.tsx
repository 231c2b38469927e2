import type { ReactNode } from 'react'
import './directory.css'

interface DirectoryProps {
  /** A `PageHead`, and below it a `Toolbar`. */
  head: ReactNode
  pager?: ReactNode
  /** A `DataTable`. */
  children: ReactNode
}

/** A page that is one table: its head stays, its rows scroll, and on a phone each row stacks. Give it a height. */
export function Directory({ head, pager, children }: DirectoryProps) {
  return (
    <div className="kv-directory">
      {head}
      <div className="kv-sheet">
        {children}
        {pager}
      </div>
    </div>
  )
}
