import { useState } from 'react'
import type { DedicatedComputerRow } from '@/core/api/platform/computers'
import { useResource } from '@/core/resource'
import { computerDisplayName } from '@/core/rules/computers/computer-choices'
import { dedicatableComputers } from '@/core/rules/computers/placement'
import { isComputerOnline } from '@/core/rules/platform/company-detail'
import { confirmQuestion } from '@/ui/console/confirm'
import { ChoiceField } from '@/ui/console/fields'
import { PlatformAdminApi } from '../api'
import type { CompanyTabProps } from '../company/use-company'
import { ConsoleForm, SubmitRow } from '../shared/form'
import { useAction } from '../shared/hooks'
import { formatDateTime } from '../shared/labels'
import { lines, RecordTable, typed, warning } from '../shared/records'
import { LoadState, Outcome, SectionCard, SmallButton } from '../shared/widgets'

export function DedicatedComputersPanel({ companyId, detail }: CompanyTabProps) {
  const enabled = detail.flags.kovra_dedicated_computers === true
  const list = useResource(enabled ? `platform-dedicated:${companyId}` : null, () =>
    PlatformAdminApi.dedicatedComputers(companyId),
  )
  const action = useAction()
  const [choice, setChoice] = useState('')
  if (!enabled) {
    return (
      <SectionCard title="员工专用电脑">
        <p className="kv-hint">
          未开启「员工专用电脑」功能开关。开启后，可以把这家企业的一台电脑（物理 Mac 或 Windows
          电脑）指定给一名数字员工专用。
        </p>
      </SectionCard>
    )
  }

  const rows = list.data?.computers
  // The company's record isn't read again after a change here, so the list alone says what is dedicated.
  const computers = detail.computers.map((each) =>
    rows && each.placement?.role === 'dedicated' ? { ...each, placement: undefined } : each,
  )
  const { eligible, hiddenCount } = dedicatableComputers(
    computers,
    detail.employees,
    new Set(rows?.map(({ computerId }) => computerId)),
  )
  const chosen = eligible.find(({ computer }) => computer.id === choice)
  const busy = Boolean(action.busy)

  async function dedicate() {
    if (!chosen) return
    const { computer, sole } = chosen
    const given = await action.run(
      'give',
      () => PlatformAdminApi.setDedication(computer.id, sole.id).then(list.reload),
      `已把这台电脑指定给「${sole.name}」专用。`,
    )
    if (given) setChoice('')
  }

  async function release({ computerId, employeeName }: DedicatedComputerRow) {
    const question = `解除这台电脑给「${employeeName}」的专用？员工仍在这台电脑上，但别的员工也能放上来，员工也不再使用它的桌面。`
    if (!(await confirmQuestion(question, { okText: '解除专用' }))) return
    await action.run(
      `release:${computerId}`,
      () => PlatformAdminApi.setDedication(computerId, null).then(list.reload),
      '已解除专用。',
    )
  }

  return (
    <SectionCard title="员工专用电脑">
      <LoadState of={list} />
      <Outcome of={action} />
      {rows && (
        <RecordTable
          label="员工专用电脑"
          rows={rows}
          rowKey={({ computerId }) => computerId}
          empty="还没有专用电脑。"
          columns={[
            {
              key: 'computer',
              head: '电脑',
              cell: (row) => lines(<b>{row.computerName || row.computerId}</b>, row.computerId),
            },
            { key: 'employee', head: '员工', cell: (row) => lines(typed(row.employeeName), row.agentId) },
            { key: 'at', head: '指定时间', cell: (row) => formatDateTime(row.assignedAt) },
            {
              key: 'source',
              head: '最近来源',
              cell: (row) =>
                lines(
                  row.lastSeenIp ?? '—',
                  row.sharedAlertAt &&
                    warning(`${formatDateTime(row.sharedAlertAt)} 同一凭据在两处出现，请核实并考虑吊销重配`),
                ),
            },
            {
              key: 'actions',
              head: '操作',
              cell: (row) => (
                <SmallButton disabled={busy} onClick={() => release(row)}>
                  解除
                </SmallButton>
              ),
            },
          ]}
        />
      )}
      {eligible.length > 0 ? (
        <ConsoleForm label="指定专用电脑" busy={busy} onSubmit={dedicate}>
          <ChoiceField
            label="可指定的实体电脑"
            className="max-w-md"
            none="请选择实体电脑"
            value={chosen ? choice : ''}
            onChange={setChoice}
            choices={eligible.map(({ computer, sole }) => [
              computer.id,
              `${computerDisplayName(computer)}（${isComputerOnline(computer) ? '在线' : '离线'} · 将指定给「${sole.name}」）`,
            ])}
          />
          {chosen && (
            <p className="kv-note">
              将指定给「{chosen.sole.name}」：这台电脑就是员工的——家目录归它、能联网；珂沃的状态目录与凭据目录（如
              ~/.ssh）它碰不到。这台电脑上不应留有不属于这名员工的资料。
            </p>
          )}
          <SubmitRow variant="plain" disabled={!chosen}>
            指定为专用
          </SubmitRow>
        </ConsoleForm>
      ) : (
        <p className="kv-hint">
          当前没有可指定为专用的实体电脑
          {hiddenCount > 0 && `（已自动过滤 ${hiddenCount} 台虚拟机、共享底座、宿主机或员工数不为 1 的电脑）`}
          {'：需先接入一台未托管虚拟机、且仅挂有 1 名在职员工的实体 Mac 或 Windows 电脑。'}
        </p>
      )}
    </SectionCard>
  )
}
