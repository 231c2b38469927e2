import { useState } from 'react'
import type { PlatformComputer } from '@/core/api/platform/fleet'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import { computerPlacementDetail, computerPlacementLabel, isInService } from '@/core/rules/computers/placement'
import { dotted } from '@/core/rules/lists'
import { oneOf } from '@/core/rules/values'
import { ComputerRenameDialog } from '@/ui/console/computer-rename-dialog'
import { confirmQuestion } from '@/ui/console/confirm'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { MoreMenu } from '@/ui/console/more-menu'
import { SearchField } from '@/ui/forms/search-field'
import { Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import type { Column } from '@/ui/table/data-table'
import { PlatformAdminApi } from '../api'
import type { CompanyTabProps } from '../company/use-company'
import { linkTo, navigateConsole, returnToList } from '../routing/navigation'
import { useAction } from '../shared/hooks'
import { formatDateTime, runtimeLocationLabel } from '../shared/labels'
import { lines, RecordTable } from '../shared/records'
import { useRouteSearch } from '../shared/use-directory-route'
import { Outcome, SectionCard, SmallButton, StandingPill } from '../shared/widgets'
import { computerRuntimeLines, computerStanding, detectedEnginesText, filterCompanyComputers } from './computer-texts'
import { ComputerOverview } from './overview/computer-overview'
import { PairingDrawer, type PairingForm, repairOf } from './pairing-drawer'

const COLUMNS: Column<PlatformComputer>[] = [
  {
    key: 'name',
    head: '电脑',
    phoneLabel: '电脑',
    cell(computer) {
      const shown = computerDisplayName(computer)
      return lines(
        <b>{shown}</b>,
        dotted(computerPlacementLabel(computer), computerPlacementDetail(computer)),
        dotted(computer.id, shown !== computer.name && computer.name),
      )
    },
  },
  { key: 'kind', head: '归属', cell: ({ kind }) => runtimeLocationLabel(kind) },
  {
    key: 'status',
    head: '状态',
    cell: (computer) =>
      lines(<StandingPill {...computerStanding(computer)} />, `最后在线 ${formatDateTime(computer.lastSeenAt)}`),
  },
  {
    key: 'runtime',
    head: '运行环境',
    cell(computer) {
      const { reported, target } = computerRuntimeLines(computer)
      return lines(detectedEnginesText(computer), reported, target)
    },
  },
  {
    key: 'boundary',
    head: '执行边界',
    cell: ({ boundaryAcceptedAt: at, kind }) =>
      at ? lines('已确认 ', formatDateTime(at)) : kind === 'local' ? '未确认' : '不适用',
  },
]

export function CompanyComputersTab({
  route,
  companyId,
  detail: { computers },
  panel,
  onAct,
  closePanel,
  onChanged,
}: CompanyTabProps) {
  const action = useAction()
  const { search, onSearch } = useRouteSearch(route, 180)
  const [renaming, setRenaming] = useState<PlatformComputer | null>(null)
  const [form, setForm] = useState<PairingForm>({ purpose: 'add', computerKind: 'local', computerId: '', label: '' })
  const filter = oneOf(['online', 'offline', 'revoked', 'all'] as const, route.filter, 'active')
  const revoked = computers.filter(({ revokedAt }) => revokedAt).length
  const opened = computers.find(({ id }) => id === route.objectId)

  function repair(computer: PlatformComputer) {
    setForm({ ...form, ...repairOf(computer) })
    onAct({ action: 'pair' })
  }

  async function revoke({ id, name }: PlatformComputer) {
    const question = `吊销「${name}」？该电脑上的凭据立即失效，未完成的重连码一并作废。退役或凭据处置才用它，普通重装请改用「重新连接」配对码。`
    if (!(await confirmQuestion(question, { okText: '吊销电脑' }))) return
    if (await action.run(id, () => PlatformAdminApi.revokeComputer(id), '电脑已吊销。')) onChanged()
  }

  function actionsOf(computer: PlatformComputer) {
    const disabled = !isInService(computer)
    return (
      <div className="flex items-center gap-2">
        <a className="kv-link" {...linkTo({ ...route, search, objectId: computer.id })}>
          详情
        </a>
        <MoreMenu
          label={`${computer.name} 的更多操作`}
          items={[
            { label: '重命名', disabled, onSelect: () => setRenaming(computer) },
            { label: '签发重连配对码', disabled, onSelect: () => repair(computer) },
            '-',
            {
              label: '吊销',
              danger: true,
              disabled: disabled || Boolean(action.busy),
              onSelect: () => revoke(computer),
            },
          ]}
        />
      </div>
    )
  }

  return (
    <SectionCard title="电脑" extra={<SmallButton onClick={() => onAct({ action: 'pair' })}>签发配对码</SmallButton>}>
      <Outcome overRows of={action} />
      <Toolbar>
        <SearchField label="查找电脑" placeholder="名称或设备编号" value={search} onValueChange={onSearch} />
        <FilterChips
          label="电脑状态筛选"
          choices={[
            { key: 'active', label: '在用', count: computers.length - revoked },
            { key: 'online', label: '在线' },
            { key: 'offline', label: '离线' },
            { key: 'revoked', label: '已吊销', count: revoked },
            { key: 'all', label: '全部' },
          ]}
          value={filter}
          onChange={(key) =>
            navigateConsole({ ...route, search, filter: key === 'active' ? undefined : key }, { replace: true })
          }
        />
      </Toolbar>
      <RecordTable
        label="电脑"
        columns={[...COLUMNS, { key: 'actions', head: '操作', cell: actionsOf }]}
        rows={filterCompanyComputers(computers, filter, search)}
        rowKey={({ id }) => id}
        currentKey={route.objectId}
        empty={computers.length ? '没有符合筛选条件的电脑。' : '尚未接入电脑：签发配对码后，在珂沃桌面版里填入即可。'}
      />
      {panel === 'pair' && (
        <PairingDrawer
          companyId={companyId}
          computers={computers}
          form={form}
          action={action}
          onEdit={setForm}
          onChanged={onChanged}
          onClose={closePanel}
        />
      )}
      {renaming && (
        <ComputerRenameDialog
          platform
          computer={renaming}
          onSave={PlatformAdminApi.renameComputer}
          onChanged={onChanged}
          onClose={() => setRenaming(null)}
        />
      )}
      {route.objectId && (
        <ConsoleDrawer
          wide
          air
          title={opened ? `电脑详情 · ${opened.name}` : '找不到这台电脑'}
          sub={opened?.id}
          onClose={() => returnToList({ ...route, objectId: undefined })}
        >
          {opened ? (
            <ComputerOverview
              key={opened.id}
              computerId={opened.id}
              onChanged={onChanged}
              onSelect={(objectId) => navigateConsole({ ...route, objectId })}
            />
          ) : (
            <p>这家企业没有这台电脑。请核对链接或返回列表。</p>
          )}
        </ConsoleDrawer>
      )}
    </SectionCard>
  )
}
