import { useState } from 'react'
import { Badge } from '../../badge'
import { Button } from '../../button'
import { ConsoleDrawer } from '../../console/console-drawer'
import { MoreMenu } from '../../console/more-menu'
import { Pager } from '../../console/pager'
import { SearchField } from '../../forms/search-field'
import { IconPlus, IconRefresh } from '../../icons'
import { Fact, Facts } from '../../page/facts'
import { Fold } from '../../page/fold'
import { PageHead, Toolbar } from '../../page/page-head'
import { AdminPager } from '../../table/admin-pager'
import { type Column, DataTable, type Sort } from '../../table/data-table'
import { Directory } from '../../table/directory'
import { Gauge } from '../../table/gauge'
import { Specimen, useSample } from '../section'

const COMPANIES = [
  { id: 'songjian', name: '松间陶作', seats: 5, limit: 6, credits: 257_130 },
  { id: 'banmu-tea', name: '半亩茶园', seats: 4, limit: 4, credits: 61_240 },
  { id: 'nantang', name: '南塘水产', seats: 6, limit: 8, credits: 0 },
  { id: 'harbor-lane', name: 'Harbor Lane', seats: 1, limit: null, credits: null },
]
type Company = (typeof COMPANIES)[number]

function useColumns(onOpen: (company: Company) => void): Column<Company>[] {
  const sample = useSample()
  const credits = sample('Credits', '积分')
  const seats = sample('Employees', '员工')
  return [
    {
      key: 'name',
      head: sample('Company', '企业'),
      cell: ({ name, id }) => (
        <>
          <b>{name}</b>
          <small>{id}</small>
        </>
      ),
    },
    {
      key: 'state',
      head: sample('State', '状态'),
      cell: ({ credits }) => (
        <Badge dot tone={credits === 0 ? 'red' : 'calm'}>
          {credits === 0 ? sample('Out of credits', '积分用尽') : sample('Fine', '正常')}
        </Badge>
      ),
    },
    {
      key: 'seats',
      head: seats,
      phoneLabel: seats,
      cell: ({ seats, limit }) => (
        <Gauge value={`${seats} / ${limit ?? '—'}`} percent={limit ? (100 * seats) / limit : undefined} />
      ),
    },
    {
      key: 'credits',
      head: credits,
      phoneLabel: credits,
      numeric: true,
      sortable: true,
      cell: ({ credits }) => credits?.toLocaleString('en'),
    },
    {
      key: 'more',
      wideOnly: true,
      cell: (company) => (
        <MoreMenu label={company.id} items={[{ label: sample('Open', '打开'), onSelect: () => onOpen(company) }]} />
      ),
    },
  ]
}

export function Section() {
  const sample = useSample()
  const [query, setQuery] = useState('')
  const [offset, setOffset] = useState(0)
  const [opened, setOpened] = useState<Company | null>(null)
  const [sort, setSort] = useState<Sort>({ key: 'credits', direction: 'descending' })
  const columns = useColumns(setOpened)
  const sign = sort.direction === 'ascending' ? 1 : -1
  const rows = COMPANIES.filter(({ id, name }) => `${id} ${name}`.includes(query)).sort(
    (a, b) => sign * ((a.credits ?? -1) - (b.credits ?? -1)),
  )
  const label = sample('Companies', '企业')
  const table = { label, columns, rowKey: ({ id }: Company) => id, empty: sample('No companies', '没有企业') }
  const failure = { error: sample('Try again later', '请稍后再试'), reload() {} }

  const head = (
    <>
      <PageHead title={label} sub={sample('Choose a row to open it.', '点一行进入企业页。')}>
        <Button variant="primary" icon={<IconPlus />}>
          {sample('New company', '开通企业')}
        </Button>
      </PageHead>
      <Toolbar
        end={
          <Button variant="ghost" icon={<IconRefresh />}>
            {sample('Refresh', '刷新')}
          </Button>
        }
      >
        <SearchField label={sample('Name or id', '企业名称、标识或 ID')} value={query} onValueChange={setQuery} />
      </Toolbar>
    </>
  )
  const pager = <Pager page={{ total: 500, limit: 50, offset }} onPage={(page) => setOffset((page - 1) * 50)} />

  return (
    <>
      <Specimen name="Directory: PageHead, Toolbar, DataTable, Gauge, Pager">
        <div className="gallery-page">
          <Directory head={head} pager={pager}>
            <DataTable
              {...table}
              rows={rows}
              currentKey={opened?.id}
              onOpen={setOpened}
              sort={sort}
              onSort={(key) => setSort({ key, direction: sign > 0 ? 'descending' : 'ascending' })}
            />
          </Directory>
        </div>
      </Specimen>
      <Specimen name="DataTable: loading, empty, failed" columns>
        <DataTable {...table} rows={undefined} />
        <DataTable {...table} rows={[]} />
        <DataTable {...table} rows={undefined} failure={failure} />
      </Specimen>
      <Specimen name="DataTable that could not be refreshed, AdminPager">
        <div className="kv-field w-full">
          <DataTable {...table} columns={columns.slice(0, 4)} rows={COMPANIES.slice(0, 2)} failure={failure} />
          <AdminPager total={500} pageSize={50} offset={offset} onPage={setOffset} />
        </div>
      </Specimen>
      {opened && (
        <ConsoleDrawer
          air
          title={opened.name}
          sub={opened.id}
          bar={<AdminPager total={500} pageSize={50} offset={offset} onPage={setOffset} />}
          onClose={() => setOpened(null)}
        >
          <div className="kv-card kv-card-pad grid gap-2">
            <Facts pairs>
              <Fact label={sample('Employees', '员工')}>{opened.seats}</Fact>
              <Fact label={sample('Seats', '席位')}>{opened.limit}</Fact>
              <Fact label={sample('Credits', '积分')}>{opened.credits}</Fact>
            </Facts>
            <Fold summary={sample('Technical details', '技术信息')}>{opened.id}</Fold>
          </div>
        </ConsoleDrawer>
      )}
    </>
  )
}
