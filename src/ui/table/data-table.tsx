import { Fragment, type KeyboardEvent, type MouseEvent, type ReactNode, type Ref } from 'react'
import { joinClassNames } from '../class-names'
import { IconList } from '../icons'
import { runKeyAction } from '../keyboard'
import { EmptyState, LoadFailed, Skeleton } from '../states'
import './data-table.css'

export interface Column<Row, Key extends string = string> {
  key: Key
  /** None for a column of menus or arrows. */
  head?: ReactNode
  /** `<b>` for the name, `<small>` for a second line. Nothing is drawn as "—" under a head; a zero is a zero. */
  cell(row: Row): ReactNode
  numeric?: boolean
  width?: number | string
  sortable?: boolean
  /** Left out on a phone. */
  wideOnly?: boolean
  /** Stands before the value where a directory's rows stack on a phone, and have no head. */
  phoneLabel?: string
}

export interface Sort<Key extends string = string> {
  key: Key
  direction: 'ascending' | 'descending'
}

interface DataTableProps<Row, Key extends string> {
  label: string
  columns: readonly Column<Row, Key>[]
  /** None while the first load runs. */
  rows: readonly Row[] | null | undefined
  rowKey(row: Row): string
  /** A text, or an `EmptyState` of the caller's. */
  empty: ReactNode
  /** Stands in the place of missing rows, and above rows that could not be refreshed. */
  failure?: { error: string | null | undefined; reload(): void }
  onOpen?(row: Row): void
  /** Where only some rows open. */
  opens?(row: Row): boolean
  currentKey?: string | null
  /** A second line of each row, across all columns. */
  below?(row: Row): ReactNode
  /** The table only shows the order: the caller, or the server, sorts. */
  sort?: Sort<Key>
  onSort?(key: Key): void
  /** `ignoreLatePresses`, where a button removes its row without a question. */
  rowsRef?: Ref<HTMLTableSectionElement>
}

export function DataTable<Row, Key extends string>(props: DataTableProps<Row, Key>) {
  const {
    label,
    columns,
    rows,
    rowKey,
    empty,
    failure,
    onOpen,
    opens = () => true,
    currentKey,
    below,
    sort,
    onSort,
    rowsRef,
  } = props
  const failed = failure?.error ? <LoadFailed error={failure.error} onRetry={failure.reload} /> : null
  if (!rows?.length) {
    const nothing = typeof empty === 'string' ? <EmptyState icon={<IconList />}>{empty}</EmptyState> : empty
    return <div className="kv-table-state">{failed ?? (rows ? nothing : <Skeleton rows={4} height={36} />)}</div>
  }

  return (
    // Rows that open take the focus; without them the frame must, for the keyboard to scroll it.
    <div className="kv-table-frame" tabIndex={onOpen ? undefined : 0}>
      {failed}
      <table className="kv-table" aria-label={label}>
        <thead>
          <tr>
            {columns.map((column) => (
              <Head key={column.key} column={column} sort={sort} onSort={onSort} />
            ))}
          </tr>
        </thead>
        <tbody ref={rowsRef}>
          {rows.map((row) => (
            <Fragment key={rowKey(row)}>
              <tr
                aria-current={rowKey(row) === currentKey || undefined}
                {...(onOpen && opens(row) && opening(() => onOpen(row)))}
              >
                {columns.map((column) => (
                  <td key={column.key} className={classesOf(column)} data-label={column.phoneLabel}>
                    {column.cell(row) ?? (column.head && <span className="kv-none">—</span>)}
                  </td>
                ))}
              </tr>
              {below?.(row) && (
                <tr className="kv-row-below">
                  <td colSpan={columns.length}>{below(row)}</td>
                </tr>
              )}
            </Fragment>
          ))}
        </tbody>
      </table>
    </div>
  )
}

const classesOf = ({ numeric, wideOnly, head }: Column<never>) =>
  joinClassNames(numeric && 'kv-num', wideOnly && 'kv-wide', !head && 'kv-row-tools')

type HeadProps<Key extends string> = { column: Column<never, Key> } & Pick<
  DataTableProps<never, Key>,
  'sort' | 'onSort'
>

function Head<Key extends string>({ column, sort, onSort }: HeadProps<Key>) {
  const { key, head, width, sortable } = column
  const direction = sort?.key === key ? sort.direction : undefined
  if (!head) return <td className={classesOf(column)} style={{ width }} />
  return (
    <th scope="col" className={classesOf(column)} style={{ width }} aria-sort={direction}>
      {sortable ? (
        <button type="button" className="kv-sort" onClick={() => onSort?.(key)}>
          {head}
          {direction && <span aria-hidden>{direction === 'ascending' ? ' ↑' : ' ↓'}</span>}
        </button>
      ) : (
        head
      )}
    </th>
  )
}

function opening(open: () => void) {
  return {
    tabIndex: 0,
    onClick({ target }: MouseEvent) {
      // A press that misses one of a cell's buttons is no press on the row.
      const controls = 'a, button, input, label, select, summary, td:has(button)'
      const isForControl = target instanceof Element && target.closest(controls)
      // Selecting a cell's text ends in a click too.
      if (!isForControl && !getSelection()?.toString()) open()
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const row = event.currentTarget
      if (event.target !== row) return
      const goTo = (other: Element | null) => () => other instanceof HTMLElement && other.focus()
      runKeyAction(event, {
        Enter: open,
        ' ': open,
        ArrowDown: goTo(row.nextElementSibling),
        ArrowUp: goTo(row.previousElementSibling),
      })
    },
  }
}
