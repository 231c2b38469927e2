import type { DirectoryPage } from '@/core/api/platform/companies'
import { Pager } from '@/ui/console/pager'
import { SearchField } from '@/ui/forms/search-field'
import { IconChevronRight } from '@/ui/icons'
import { PageHead, Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { type Column, DataTable } from '@/ui/table/data-table'
import { Directory } from '@/ui/table/directory'
import type { DirectoryQuery } from '../api/request'
import { linkTo, navigateConsole } from '../routing/navigation'
import { type ConsoleRoute, companyRoute } from '../routing/route'
import { useDirectoryRoute } from '../shared/use-directory-route'
import { ErrorBanner, RefreshButton } from '../shared/widgets'
import './directories.css'

const DIRECTORY_PAGE_SIZE = 50

const DirectoryViews = { employees: '数字员工', computers: '电脑', connections: '企业连接' }
type View = keyof typeof DirectoryViews

interface OwnedRow {
  id: string
  name: string
  companyId: string
}

/** A name that somebody typed. It is cut where its column ends, so the column needs a width. */
export const cutName = (name: string) => (
  <span className="kv-directory-name kv-cut" title={name}>
    {name}
  </span>
)

/** The first cell's link, to the row's object on its company's page. */
export const DirectoryLink = ({ page, row }: { page: View; row: OwnedRow }) => (
  <a className="kv-plain-link" {...linkTo(companyRoute(row.companyId, page, row.id))}>
    <b>{cutName(row.name)}</b>
  </a>
)

interface LayoutProps<Row> {
  page: View
  route: ConsoleRoute
  intro: string
  placeholder: string
  /** What a row is: "正在加载…" and "没有符合条件的…" end with it. */
  noun: string
  /** The first is the default. */
  filters: readonly [{ key: string; label: string }, ...{ key: string; label: string }[]]
  load(query: DirectoryQuery): Promise<DirectoryPage<Row>>
  columns: Column<Row>[]
}

export function DeliveryDirectoryLayout<Row extends OwnedRow>({
  page,
  route,
  intro,
  placeholder,
  noun,
  filters,
  load,
  columns,
}: LayoutProps<Row>) {
  const list = useDirectoryRoute(route, filters, filters[0].key, DIRECTORY_PAGE_SIZE, load)
  const { data, error } = list
  const title = DirectoryViews[page]
  const head = (
    <>
      <PageHead title={title} sub={intro}>
        <nav aria-label="交付视图" className="kv-chips kv-directory-views">
          {(Object.keys(DirectoryViews) as View[]).map((view) => (
            <a
              key={view}
              className="kv-chip kv-plain-link"
              aria-current={view === page ? 'page' : undefined}
              {...linkTo({ page: view })}
            >
              {DirectoryViews[view]}
            </a>
          ))}
        </nav>
      </PageHead>
      <Toolbar end={<RefreshButton {...list} />}>
        <SearchField
          label={`搜索${title}`}
          placeholder={placeholder}
          maxLength={200}
          value={list.search}
          onValueChange={list.onSearch}
        />
        <FilterChips
          label="筛选"
          choices={filters.map((each) => ({ ...each, count: data?.counts[each.key] ?? '—' }))}
          value={list.filter}
          onChange={list.onFilter}
        />
      </Toolbar>
      <ErrorBanner error={error} onRetry={list.reload} />
      <span role="status" className="kv-sr">
        {!data && !error && `正在加载${noun}…`}
      </span>
    </>
  )
  return (
    <Directory head={head} pager={<Pager page={data} onPage={list.onPage} loading={list.loading} />}>
      {(data || !error) && (
        <DataTable
          label={title}
          columns={[...columns, { key: 'open', wideOnly: true, cell: () => <IconChevronRight /> }]}
          rows={data?.rows}
          rowKey={({ id }) => id}
          empty={`没有符合条件的${noun}。`}
          onOpen={({ companyId, id }) => navigateConsole(companyRoute(companyId, page, id))}
        />
      )}
    </Directory>
  )
}
