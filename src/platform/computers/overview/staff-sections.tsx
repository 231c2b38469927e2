import type { OverviewConnection, OverviewEmployee, PlatformComputerOverview } from '@/core/api/platform/computers'
import { dotted } from '@/core/rules/lists'
import { Badge } from '@/ui/badge'
import { linkTo } from '../../routing/navigation'
import { companyRoute } from '../../routing/route'
import { bracketed, formatDateTime, statusLabel } from '../../shared/labels'
import { alarm, lines, muted, RecordTable } from '../../shared/records'
import { SectionCard } from '../../shared/widgets'

function template({ blueprint }: OverviewEmployee) {
  if (!blueprint) return muted('无模板')
  const { id, name = id, version, status } = blueprint
  return lines(`${name} v${version}`, dotted(id, status && status !== 'active' && `当前版本${statusLabel(status)}`))
}

function upgrades({ blueprint }: OverviewEmployee) {
  if (!blueprint) return null
  const { granted, upgradeTo, pinnedVersion } = blueprint
  const versions = upgradeTo.map(({ version }) => `v${version}`).join('、') || '已是可用的最新版本'
  return lines(granted ? versions : '模板未授权给这家企业', pinnedVersion && `企业锁定在 v${pinnedVersion}`)
}

export function EmployeesOnComputer({ employees, computer }: PlatformComputerOverview) {
  return (
    <SectionCard title="这台电脑上的员工">
      <p className="kv-hint">
        升级与回滚（先预览、逐个文件选择冲突、升级前备份、版本锁定）在这家企业「数字员工」页的员工配置里做。
      </p>
      <RecordTable
        label="这台电脑上的员工"
        rows={employees}
        rowKey={({ id }) => id}
        empty="这台电脑上没有在职的数字员工。"
        columns={[
          {
            key: 'name',
            head: '员工',
            cell: ({ name, managedBy, configLocked }) =>
              lines(
                <b>{name}</b>,
                dotted(managedBy === 'platform' ? '平台交付' : '客户自建', configLocked && '配置锁定'),
              ),
          },
          { key: 'template', head: '模板版本', cell: template },
          { key: 'upgrades', head: '可升级到', cell: upgrades },
          {
            key: 'failures',
            head: '近 7 天失败',
            cell: ({ failedRuns7d, lastFailedAt }) =>
              lines(
                failedRuns7d ? alarm(`${failedRuns7d} 次`) : '0',
                lastFailedAt && `最近 ${formatDateTime(lastFailedAt)}`,
              ),
          },
          {
            key: 'actions',
            head: '操作',
            cell: ({ id, blueprint }) =>
              blueprint && (
                <a className="kv-link" {...linkTo(companyRoute(computer.companyId, 'employees', id))}>
                  去升级
                </a>
              ),
          },
        ]}
      />
    </SectionCard>
  )
}

function credentials({ accountSummary, credential: { configured: isSet, setAt } }: OverviewConnection) {
  if (!accountSummary) return isSet ? `已配置（${formatDateTime(setAt)}）` : alarm('未配置')
  const { total, configured, missing } = accountSummary
  if (total > 0 && missing === 0)
    return `按员工账号（已配 ${configured}/${total}${setAt ? `，${formatDateTime(setAt)}` : ''}）`
  return alarm(
    configured ? `按员工账号（已配 ${configured}/${total}，缺 ${missing}）` : `按员工账号（未配置 0/${total}）`,
  )
}

function lastTest({ lastProbe }: OverviewConnection) {
  if (!lastProbe) return null
  const { ok, code, at } = lastProbe
  return lines(`${ok === null ? '—' : ok ? '通过' : '失败'}${bracketed(code)}`, formatDateTime(at))
}

export function ConnectionsOnComputer({ connections, computer }: PlatformComputerOverview) {
  return (
    <SectionCard title="连接">
      <p className="kv-hint">
        升级连接器定义就是在服务端把连接切到新版本，电脑上不用装东西；在「连接」页用这条连接的「编辑」来做。凭据只显示是否已配置。
      </p>
      <RecordTable
        label="连接"
        rows={connections}
        rowKey={({ id }) => id}
        empty="这台电脑上的员工没有绑定连接。"
        columns={[
          {
            key: 'name',
            head: '连接',
            cell: ({ name, type, scope, employees, execution, disabled }) =>
              lines(
                <b>{name}</b>,
                dotted(
                  type,
                  scope === 'company' ? '全公司' : employees.map((each) => each.name).join('、'),
                  execution === 'computer' && '在员工电脑上执行',
                  disabled && '已停用',
                ),
              ),
          },
          {
            key: 'definition',
            head: '定义版本',
            cell: ({ definition }) =>
              definition &&
              lines(
                `${definition.id}@${definition.version}`,
                definition.upgradable && <Badge tone="amber">可切到 {definition.latestVersion}</Badge>,
              ),
          },
          { key: 'credentials', head: '凭据', cell: credentials },
          { key: 'test', head: '最近测试', cell: lastTest },
          {
            key: 'actions',
            head: '操作',
            cell: ({ id, definition }) =>
              definition && (
                <a className="kv-link" {...linkTo(companyRoute(computer.companyId, 'connections', id))}>
                  去切换版本
                </a>
              ),
          },
        ]}
      />
    </SectionCard>
  )
}
