import type { ConnectionDirectoryRow } from '@/core/api/platform/connections'
import { dotted } from '@/core/rules/lists'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import { accountTestsSummary, connectionTestText } from '../connections/connection-texts'
import type { ConsoleRoute } from '../routing/route'
import { formatDateTime, labelIn } from '../shared/labels'
import { lines } from '../shared/records'
import { StandingPill } from '../shared/widgets'
import { cutName, DeliveryDirectoryLayout, DirectoryLink } from './delivery-directory-layout'

const ConnectionDirectoryFilters = [
  { key: 'all', label: '全部' },
  { key: 'attention', label: '需要处理' },
  { key: 'disabled', label: '已停用' },
] as const

const ConnectionTypeLabels = {
  gitea: 'Gitea',
  github: 'GitHub',
  viridar: '平台知识库',
  rest: '企业系统',
  http: '企业系统',
}

function lastTest({ accountTests, lastProbeOk, lastProbeAt }: ConnectionDirectoryRow) {
  if (accountTests) {
    const { passed, failed, pending, missing, untested = 0 } = accountTests
    const rest = missing === undefined ? `未测试 ${pending}` : `未录入 ${missing} · 未测试 ${untested}`
    return lines('按员工账号', `通过 ${passed} · 失败 ${failed} · ${rest}`)
  }
  const tone = lastProbeOk ? 'green' : lastProbeOk === false ? 'red' : 'gray'
  return lines(
    <StandingPill tone={tone} label={connectionTestText(lastProbeOk, lastProbeAt)} />,
    lastProbeAt && formatDateTime(lastProbeAt),
  )
}

const COLUMNS: Column<ConnectionDirectoryRow>[] = [
  {
    key: 'name',
    head: '连接',
    width: '30%',
    cell: (row) =>
      lines(
        <DirectoryLink page="connections" row={row} />,
        dotted(
          labelIn(ConnectionTypeLabels, row.type),
          row.execution === 'computer' ? '在员工电脑上执行' : '珂沃服务端执行',
        ),
      ),
  },
  { key: 'company', head: '企业', phoneLabel: '企业', width: '22%', cell: (row) => cutName(row.companyName) },
  { key: 'status', head: '配置状态', cell: (row) => <StandingPill {...accountTestsSummary(row)} /> },
  { key: 'test', head: '最近测试', cell: lastTest },
  { key: 'bindings', head: '绑定', phoneLabel: '绑定', numeric: true, cell: (row) => row.bindings },
]

export const ConnectionsDirectory = ({ route }: { route: ConsoleRoute }) => (
  <DeliveryDirectoryLayout
    page="connections"
    route={route}
    intro="查看所有企业的连接，需要处理的连接包括待录入凭据、配置异常、最近测试失败，以及已绑定但缺少测试结果的连接。"
    placeholder="连接名称、类型或企业"
    noun="连接"
    filters={ConnectionDirectoryFilters}
    load={PlatformAdminApi.connectionDirectory}
    columns={COLUMNS}
  />
)
