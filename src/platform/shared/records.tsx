// Tables whose cells hold several lines.
import { type ComponentProps, Fragment, type ReactNode } from 'react'
import { DataTable } from '@/ui/table/data-table'
import './records.css'

/**
 * On a phone, or when `stacked`, its rows stack and each cell carries its column's title. The first cell names the row,
 * and has one only by a `phoneLabel` of its own.
 */
export function RecordTable<Row>({
  columns,
  stacked,
  ...table
}: ComponentProps<typeof DataTable<Row, string>> & { stacked?: boolean }) {
  const labelled = columns.map((column, index) => ({
    phoneLabel: index > 0 && typeof column.head === 'string' ? column.head : undefined,
    ...column,
  }))
  return (
    <div className={stacked ? 'kv-records kv-records-stacked' : 'kv-records'}>
      <DataTable {...table} columns={labelled} />
    </div>
  )
}

/** A cell's first line, and below it in small print those of the others that there are. */
export const lines = (first: ReactNode, ...rest: ReactNode[]) => (
  <>
    {first}
    {rest.map((line, index) => (line ? <small key={index}>{line}</small> : null))}
  </>
)

/** A first line that somebody typed. It breaks anywhere, but an address rather after a dot or a slash. */
export const typed = (text: string | undefined) =>
  text && (
    <span className="kv-typed">
      {text.split(/(?<=[./])(?=\w)/).map((part, index) => (
        <Fragment key={index}>
          {part}
          <wbr />
        </Fragment>
      ))}
    </span>
  )

export const muted = (text: ReactNode) => <span className="kv-none">{text}</span>
export const warning = (text: ReactNode) => text && <span className="kv-text-amber">{text}</span>
export const alarm = (text: ReactNode) => <span className="kv-text-red">{text}</span>
