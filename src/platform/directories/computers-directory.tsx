import type { ComputerDirectoryRow } from '@/core/api/platform/fleet'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { computerRuntimeLines, computerStanding } from '../computers/computer-texts'
import type { ConsoleRoute } from '../routing/route'
import { formatDateTime, runtimeLocationLabel } from '../shared/labels'
import { lines } from '../shared/records'
import { StandingPill } from '../shared/widgets'
import { cutName, DeliveryDirectoryLayout, DirectoryLink } from './delivery-directory-layout'

const ComputerDirectoryFilters = [
  { key: 'active', label: '在用' },
  { key: 'online', label: '在线' },
  { key: 'all', label: '全部' },
  { key: 'offline', label: '离线' },
  { key: 'busy', label: '有员工' },
  { key: 'revoked', label: '已吊销' },
] as const

const COLUMNS: Column<ComputerDirectoryRow>[] = [
  {
    key: 'name',
    head: '电脑',
    width: '30%',
    cell: (row) =>
      lines(
        <DirectoryLink page="computers" row={row} />,
        <>
          {runtimeLocationLabel(row.kind)} · <code>{row.id}</code>
        </>,
      ),
  },
  { key: 'company', head: '企业', phoneLabel: '企业', width: '20%', cell: (row) => cutName(row.companyName) },
  {
    key: 'status',
    head: '状态',
    cell: (row) => lines(<StandingPill {...computerStanding(row)} />, `最后在线 ${formatDateTime(row.lastSeenAt)}`),
  },
  {
    key: 'runtime',
    head: '运行环境',
    wideOnly: true,
    cell(row) {
      const { reported, target } = computerRuntimeLines(row)
      return lines(reported, target)
    },
  },
  { key: 'employees', head: '员工', phoneLabel: '员工', numeric: true, cell: (row) => row.employees },
]

export const ComputersDirectory = ({ route }: { route: ConsoleRoute }) => (
  <DeliveryDirectoryLayout
    page="computers"
    route={route}
    intro="查看所有企业的电脑，点选电脑可查看运行状态或重新连接。"
    placeholder="电脑名称、ID 或企业"
    noun="电脑"
    filters={ComputerDirectoryFilters}
    load={PlatformAdminApi.computerDirectory}
    columns={COLUMNS}
  />
)
