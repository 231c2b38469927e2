import type { EmployeeDirectoryRow } from '@/core/api/platform/fleet'
import { isManagedProfile } from '@/core/rules/employees/engines'
import { dotted } from '@/core/rules/lists'
import { canUpgradeToTarget, isStranded } from '@/core/rules/platform/company-detail'
import { Badge } from '@/ui/badge'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import type { ConsoleRoute } from '../routing/route'
import { lines, muted } from '../shared/records'
import { StandingPill } from '../shared/widgets'
import { cutName, DeliveryDirectoryLayout, DirectoryLink } from './delivery-directory-layout'

const EmployeeDirectoryFilters = [
  { key: 'active', label: '在职' },
  { key: 'behind', label: '可升级' },
  { key: 'stranded', label: '电脑离线' },
  { key: 'departed', label: '已停用' },
  { key: 'all', label: '全部' },
] as const

function standingOf(row: EmployeeDirectoryRow) {
  if (row.departedAt) return { tone: 'gray', label: '已停用' } as const
  if (!isStranded(row)) return { tone: 'green', label: '在职' } as const
  return { tone: 'red', label: row.computerStatus === 'revoked' ? '电脑已吊销' : '电脑离线' } as const
}

const COLUMNS: Column<EmployeeDirectoryRow>[] = [
  {
    key: 'name',
    head: '员工',
    width: '24%',
    cell: (row) =>
      lines(
        <DirectoryLink page="employees" row={row} />,
        dotted(
          isManagedProfile(row.providerProfile) ? '平台模型' : '客户自有模型',
          row.managedBy === 'customer' && '客户自建',
        ),
      ),
  },
  { key: 'company', head: '企业', phoneLabel: '企业', width: '22%', cell: (row) => cutName(row.companyName) },
  {
    key: 'template',
    head: '模板',
    cell: (row) =>
      row.blueprintId ? (
        <>
          {row.blueprintName ?? row.blueprintId} v{row.blueprintVersion}{' '}
          {canUpgradeToTarget(row) && <Badge tone="blue">可升到 v{row.targetVersion}</Badge>}
        </>
      ) : (
        muted('无模板')
      ),
  },
  {
    key: 'computer',
    head: '电脑',
    wideOnly: true,
    width: '20%',
    cell: (row) => (row.computerName ? cutName(row.computerName) : muted('未分配')),
  },
  { key: 'status', head: '状态', cell: (row) => <StandingPill {...standingOf(row)} /> },
]

export const EmployeesDirectory = ({ route }: { route: ConsoleRoute }) => (
  <DeliveryDirectoryLayout
    page="employees"
    route={route}
    intro="查看所有企业的数字员工，点选员工可进入其所在企业查看配置。"
    placeholder="员工、企业、模板或电脑"
    noun="员工"
    filters={EmployeeDirectoryFilters}
    load={PlatformAdminApi.employeeDirectory}
    columns={COLUMNS}
  />
)
