import type { OverviewProgram, PlatformComputerOverview } from '@/core/api/platform/computers'
import { lookUp } from '@/core/rules/values'
import { PlatformAdminApi } from '../../api'
import { componentComputerStatus } from '../../components/component-status'
import { linkTo } from '../../routing/navigation'
import { useAnswer } from '../../shared/hooks'
import { formatDateTime, labelIn } from '../../shared/labels'
import { alarm, lines, muted, RecordTable, typed } from '../../shared/records'
import { LoadState, SectionCard, SmallButton } from '../../shared/widgets'
import { RuntimeTargetPanel } from './runtime-target-panel'
import { ConnectionsOnComputer, EmployeesOnComputer } from './staff-sections'

const RecentErrorCategoryLabels = {
  engine: '引擎不可用',
  run: '执行失败',
  connector_call: '连接器调用失败',
  connection: '连接测试失败',
}

interface ComputerOverviewProps {
  computerId: string
  onChanged(): void
  /** Leads to its host, or to one of its VMs. */
  onSelect(computerId: string): void
}

export function ComputerOverview({ computerId, onChanged, onSelect }: ComputerOverviewProps) {
  const loaded = useAnswer(PlatformAdminApi.computerOverview, computerId)
  if (loaded.error || !loaded.data) return <LoadState of={loaded} loading="正在汇总这台电脑…" />
  const { overview } = loaded.data
  return (
    <div className="kv-section">
      <HostAndGuests location={overview.location} onSelect={onSelect} />
      <RuntimeTargetPanel
        overview={overview}
        onChanged={() => {
          loaded.reload()
          onChanged()
        }}
      />
      <LocalPrograms {...overview} />
      <EmployeesOnComputer {...overview} />
      <ConnectionsOnComputer {...overview} />
      <SectionCard title="最近报错">
        <p className="kv-hint">近 7 天，只含类别、错误码、次数与时间，不含执行内容。</p>
        <RecordTable
          label="最近报错"
          rows={overview.recentErrors}
          rowKey={({ source, subject, code }) => `${source}/${subject}/${code}`}
          empty="没有记录到报错。"
          columns={[
            { key: 'source', head: '类别', cell: ({ source }) => lookUp(RecentErrorCategoryLabels, source) ?? '' },
            { key: 'subject', head: '对象', cell: ({ subject }) => typed(subject) },
            { key: 'code', head: '错误', cell: ({ code, detail }) => lines(<code>{code}</code>, detail) },
            { key: 'count', head: '次数', numeric: true, cell: ({ count }) => count },
            { key: 'at', head: '最近', cell: ({ at }) => formatDateTime(at) },
          ]}
        />
      </SectionCard>
    </div>
  )
}

function HostAndGuests({
  location,
  onSelect,
}: Pick<PlatformComputerOverview, 'location'> & Pick<ComputerOverviewProps, 'onSelect'>) {
  if (!location || location.role === 'computer') return null
  const { role, host, guests = [] } = location
  return (
    <SectionCard title="宿主与虚拟机" extra={role === 'guest' ? '当前查看：员工 VM' : '当前查看：宿主电脑'}>
      <p className="kv-hint">
        宿主和 VM 是独立的电脑，组件分别安装、分别上报。下方「本机程序」只表示当前这台电脑的状态。
      </p>
      {host && (
        <p>
          宿主：<SmallButton onClick={() => onSelect(host.computerId)}>{host.name}</SmallButton>
        </p>
      )}
      {guests.length > 0 && (
        <RecordTable
          label="宿主上的 VM"
          rows={guests}
          rowKey={({ vmId }) => vmId}
          empty={null}
          columns={[
            { key: 'name', head: '员工 VM', cell: ({ name }) => <b>{name}</b> },
            {
              key: 'employee',
              head: '数字员工',
              cell: ({ employeeName }) => typed(employeeName) ?? muted('未绑定员工'),
            },
            {
              key: 'components',
              head: 'VM 内组件',
              cell: ({ components }) =>
                components.length === 0
                  ? muted('VM 尚未上报组件状态')
                  : components.map(({ component, installedVersion }) => (
                      <p key={component}>
                        {labelIn({ 'kovra-wechat': '珂沃微信组件' }, component)}：
                        {installedVersion ? `已装 ${installedVersion}` : '尚未安装'}
                      </p>
                    )),
            },
            {
              key: 'open',
              cell: ({ computerId }) =>
                computerId && <SmallButton onClick={() => onSelect(computerId)}>查看 VM 详情</SmallButton>,
            },
          ]}
        />
      )}
    </SectionCard>
  )
}

function LocalPrograms({ programs, components, location }: PlatformComputerOverview) {
  const stateOf = ({ id, distribution }: OverviewProgram) =>
    components.find(({ component }) => distribution === 'component' && component === id)

  function presence(program: OverviewProgram) {
    const state = stateOf(program)
    if (state) return state.installedVersion ? `已安装 ${state.installedVersion}` : '尚未安装'
    if (program.found === null) return '未上报'
    if (program.found) return `已找到 ${program.version ?? ''}`.trim()
    return program.requiredBy.length > 0 ? alarm('没有找到') : '没有找到'
  }

  function componentState(program: OverviewProgram) {
    if (program.distribution !== 'component') return null
    const state = stateOf(program)
    const link = (
      <a className="kv-link" {...linkTo({ page: 'component', id: program.id, tab: 'computers' })}>
        去组件页指定版本 ›
      </a>
    )
    if (!state)
      return lines(location?.role === 'host' ? '宿主本机未上报；VM 状态见上方' : '这台电脑还没上报组件状态', link)
    const standing = state.state && [componentComputerStatus(state).label, state.stateDetail].filter(Boolean).join('：')
    return lines(
      `目标 ${state.targetVersion ?? '未指定'}`,
      standing,
      `最近上报 ${formatDateTime(state.reportedAt)}`,
      link,
    )
  }

  return (
    <SectionCard title="本机程序">
      {!programs.reported && (
        <p className="kv-hint">这台电脑的运行环境还没有上报本机程序（较旧的运行环境），下表不代表没装。</p>
      )}
      <RecordTable
        label="本机程序"
        rows={programs.items}
        rowKey={({ id }) => id}
        empty={null}
        columns={[
          {
            key: 'name',
            head: '程序',
            cell: ({ id, name, distribution }) =>
              lines(
                <b>{name}</b>,
                `${id} · ${lookUp({ system: '电脑自带', component: '平台下发组件' }, distribution) ?? '随运行环境包'}`,
              ),
          },
          { key: 'found', head: '本机', cell: presence },
          { key: 'needed', head: '哪些员工的模板需要', cell: ({ requiredBy }) => typed(requiredBy.join('、')) || null },
          { key: 'component', head: '组件目标与状态', cell: componentState },
        ]}
      />
    </SectionCard>
  )
}
