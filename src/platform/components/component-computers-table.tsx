import { useState } from 'react'
import type { ComponentComputer } from '@/core/api/platform/components'
import { isCompatibleCombination } from '@/core/rules/platform/components'
import { MoreMenu } from '@/ui/console/more-menu'
import { SearchField } from '@/ui/forms/search-field'
import { Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { PlatformAdminApi } from '../api'
import { navigateConsole } from '../routing/navigation'
import { companyRoute } from '../routing/route'
import { formatDateTime } from '../shared/labels'
import { lines, muted, RecordTable } from '../shared/records'
import { StandingPill } from '../shared/widgets'
import { ComponentComputerFilters, componentComputerStatus, filterComponentComputers } from './component-status'
import type { ComponentTabProps } from './tab-props'

const target = ({ targetVersion, targetNote, delivery }: ComponentComputer) =>
  lines(
    targetVersion ?? muted('未指定'),
    delivery?.action === 'install' && delivery.version !== targetVersion && `实际下发 ${delivery.version}（回退）`,
    delivery?.action === 'disable' && '下发停用指令',
    delivery?.action === 'updates_off' && '自动更新已关闭',
    targetNote,
  )

export function ComponentComputersTable({ id, detail, filter: asked, open, act }: ComponentTabProps) {
  const [search, setSearch] = useState('')
  const now = Date.now()
  const filter = ComponentComputerFilters.find(({ key }) => key === asked)?.key ?? 'all'
  const passing = (key: string, text: string) =>
    detail.computers.filter((each) => filterComponentComputers(each, key, text, now))

  function status(computer: ComponentComputer) {
    const { compatible = isCompatibleCombination(computer, detail.compat) } = computer
    const { label, tone, detail: more } = componentComputerStatus(computer, now, compatible)
    return lines(<StandingPill tone={tone} label={label} />, more)
  }

  function menuOf(computer: ComponentComputer) {
    const { computerId, computerName: name, companyId, targetVersion, installedVersion, platform } = computer
    const clear = () =>
      act(() => PlatformAdminApi.setComponentTarget(computerId, id, null), '目标版本已清除。', {
        title: `清除「${name}」的目标版本？`,
        body: '电脑保持现在装的版本，不会回退。',
        okText: '清除',
        danger: false,
      })
    const openPermission = () =>
      act(async () => {
        const { delivered } = await PlatformAdminApi.openComponentPermission(computerId, id)
        if (!delivered) throw new Error(`「${name}」现在没有连上，等它在线后再试。`)
      }, `已请「${name}」打开完全磁盘访问设置页。请现场的人打开「珂沃微信」并输入管理员密码，几分钟内这里会更新。`)
    return (
      <MoreMenu
        label={`${name} 的操作`}
        title={name}
        items={[
          { label: '指定版本…', onSelect: () => open({ kind: 'target', computer }) },
          { label: '清除指定', disabled: !targetVersion, onSelect: clear },
          {
            label: '在这台 Mac 上打开授权页',
            disabled: !installedVersion || platform !== 'darwin',
            hint: '打开「完全磁盘访问」设置页并在访达里选中应用，供现场的人授权',
            onSelect: openPermission,
          },
          { label: '查看电脑详情', onSelect: () => navigateConsole(companyRoute(companyId, 'computers', computerId)) },
        ]}
      />
    )
  }

  return (
    <>
      <Toolbar>
        <SearchField label="搜索电脑" placeholder="电脑或企业" value={search} onValueChange={setSearch} />
        <FilterChips
          label="筛选"
          choices={ComponentComputerFilters.map((each) => ({ ...each, count: passing(each.key, '').length }))}
          value={filter}
          onChange={(key) =>
            navigateConsole({ page: 'component', id, tab: 'computers', filter: key === 'all' ? undefined : key })
          }
        />
      </Toolbar>
      <RecordTable
        label="电脑"
        rows={passing(filter, search)}
        rowKey={({ computerId }) => computerId}
        empty={
          detail.computers.length
            ? '没有符合条件的电脑。'
            : '还没有电脑上报这个组件。运行环境升级到带组件安装器的版本后，装了组件的电脑会出现在这里。'
        }
        columns={[
          {
            key: 'name',
            head: '电脑',
            cell: (row) =>
              lines(<b>{row.computerName}</b>, row.companyName, `${row.platform ?? '—'} · ${row.arch ?? '—'}`),
          },
          { key: 'client', head: '官方软件', cell: (row) => row.clientVersion },
          { key: 'installed', head: '已装', cell: (row) => row.installedVersion },
          { key: 'target', head: '目标', cell: target },
          { key: 'status', head: '状态', width: '34%', cell: status },
          { key: 'reported', head: '最近上报', cell: (row) => formatDateTime(row.reportedAt) },
          { key: 'menu', cell: menuOf },
        ]}
      />
    </>
  )
}
