import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { EmployeeVm, OpenVmRequest, VmPowerPolicy } from '@/core/api/platform/computers'
import { isVmInTransition } from '@/core/rules/platform/vms'
import { usePoll } from '@/core/use-poll'
import { confirmQuestion } from '@/ui/console/confirm'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { VmAdminCredentialsGate } from '@/ui/console/vm-admin/vm-admin-credentials'
import { PlatformAdminApi } from '../../api'
import type { CompanyTabProps } from '../../company/use-company'
import { useAction, useAnswer } from '../../shared/hooks'
import { RecordTable } from '../../shared/records'
import { LoadState, Outcome, SectionCard, SmallButton, Subsection } from '../../shared/widgets'
import { OpenVmForm } from './open-vm-form'
import { hostColumns, vmColumns } from './vm-columns'
import { VmPowerPolicyForm, VmSoftwareForm } from './vm-editors'

const POLL_MS = 5000
const NOTICES = { start: '已要求启动。', stop: '已要求停止，磁盘保留。', delete: '已要求删除。' }

const deletionQuestion = ({ role, employeeName }: EmployeeVm) =>
  role === 'shared_base'
    ? `删除「${employeeName}」？磁盘与底座内员工浏览器登录态将一并删除，不可恢复。须先移出或离职该底座上的全部数字员工。`
    : `删除「${employeeName}」的虚拟机？磁盘一并删除，不可恢复。员工须先离职。`

export function EmployeeVmsPanel(props: CompanyTabProps) {
  if (props.detail.flags.kovra_vm_environments) return <HostsAndVms {...props} />
  return (
    <SectionCard title="员工虚拟机">
      <p className="kv-hint">未开启「员工虚拟机」功能开关。开启后，这里列出宿主电脑并可给员工开持久虚拟机。</p>
    </SectionCard>
  )
}

function HostsAndVms({ companyId, detail: { flags }, access, onDeliverToBase, onChanged }: CompanyTabProps) {
  const hostList = useAnswer(PlatformAdminApi.vmHosts, companyId)
  const vmList = useAnswer(PlatformAdminApi.vms, companyId)
  const action = useAction()
  const [opening, setOpening] = useState(false)
  /** The key of the one editor that is open, which is also that of its action. */
  const [editor, setEditor] = useState<string | null>(null)
  const [adminVmId, setAdminVmId] = useState<string>()
  const [hosts, vms] = [hostList.data?.hosts, vmList.data?.vms]
  const macosEnabled = flags.kovra_macos_vms === true
  const adminEnabled = flags.kovra_vm_admin_credentials === true
  const busy = Boolean(action.busy)

  /** A failed VM counts as settled until its host has taken up what it was asked. */
  const [awaitsHost, setAwaitsHost] = useState(false)

  const reload = () => Promise.all([hostList.reload(), vmList.reload()])

  usePoll(awaitsHost || (vms?.some(isVmInTransition) ?? false), POLL_MS, () => {
    setAwaitsHost(false)
    void reload()
  })

  // A VM that settles has brought a computer and an employee, or changed a computer's status.
  const settled = vms?.map((vm) => (isVmInTransition(vm) ? vm.id : `${vm.id} ${vm.observedState}`)).join()
  const onSettled = useEffectEvent(onChanged)
  const known = useRef(settled)
  useEffect(() => {
    if (known.current !== undefined && known.current !== settled) onSettled()
    known.current = settled
  }, [settled])

  async function ask(vm: EmployeeVm, wish: keyof typeof NOTICES) {
    if (wish === 'delete' && !(await confirmQuestion(deletionQuestion(vm), { okText: '删除虚拟机' }))) return
    if (await action.run(`${wish}:${vm.id}`, () => PlatformAdminApi.vmAction(vm.id, wish).then(reload), NOTICES[wish]))
      setAwaitsHost(true)
  }

  async function save(key: string, request: () => Promise<unknown>, notice: string) {
    if (!(await action.run(key, () => request().then(reload), notice))) return
    setEditor(null)
    setOpening(false)
  }

  const create = (request: OpenVmRequest) =>
    save(
      'create',
      () => PlatformAdminApi.createVm(companyId, request),
      '已提交。宿主完成创建和账号设置后会自动交付员工，可在列表查看进度。',
    )

  function actionsOf(vm: EmployeeVm) {
    const { id, role, os, guestComputerId, desiredState } = vm
    if (desiredState === 'deleted') return null
    const [power, software] = [`power:${id}`, `software:${id}`]
    const toggle = (key: string) => ({
      disabled: busy,
      'aria-expanded': editor === key,
      onClick: () => setEditor(editor === key ? null : key),
    })
    const savePower = (policy: VmPowerPolicy, minutes: number) =>
      save(
        power,
        () => PlatformAdminApi.setVmPowerPolicy(id, policy, minutes),
        policy === 'on_demand'
          ? `已切换为按需休眠（空闲 ${minutes} 分钟自动停机保盘，来消息自动唤醒）。`
          : '已切换为常驻运行。',
      )
    const saveSoftware = (ids: string[]) =>
      save(
        software,
        () => PlatformAdminApi.setVmSoftware(id, ids),
        '已保存。宿主会在后台装上新加的软件（几十秒到几分钟），装好后员工就能用。',
      )
    return (
      <div className="kv-section">
        <div className="kv-actions">
          {role === 'shared_base' && guestComputerId && (
            <SmallButton variant="primary" disabled={busy} onClick={() => onDeliverToBase(guestComputerId)}>
              交付员工到此底座
            </SmallButton>
          )}
          {adminEnabled && os === 'macos' && <SmallButton onClick={() => setAdminVmId(id)}>管理员账号</SmallButton>}
          <SmallButton disabled={busy} onClick={() => ask(vm, desiredState === 'stopped' ? 'start' : 'stop')}>
            {desiredState === 'stopped' ? '启动' : '停止'}
          </SmallButton>
          <SmallButton {...toggle(power)}>电源策略</SmallButton>
          {os === 'linux' && <SmallButton {...toggle(software)}>软件</SmallButton>}
          <SmallButton variant="ghost-danger" disabled={busy} onClick={() => ask(vm, 'delete')}>
            删除
          </SmallButton>
        </div>
        {editor === power && <VmPowerPolicyForm vm={vm} busy={busy} onSave={savePower} />}
        {editor === software && <VmSoftwareForm vm={vm} busy={busy} onSave={saveSoftware} />}
      </div>
    )
  }

  return (
    <>
      <SectionCard
        title="员工虚拟机"
        extra={<SmallButton onClick={() => setOpening(!opening)}>{opening ? '收起' : '开虚拟机'}</SmallButton>}
      >
        <LoadState of={hostList} />
        <LoadState of={vmList} />
        {!opening && <Outcome overRows of={action} />}
        <Subsection title="宿主">
          {(hosts || !hostList.error) && (
            <RecordTable
              label="宿主"
              columns={hostColumns(macosEnabled)}
              rows={hosts}
              rowKey={({ computerId }) => computerId}
              empty="还没有宿主：在这家企业的一台电脑上开启「宿主」并设好预算后，它会出现在这里。"
            />
          )}
        </Subsection>
        <Subsection title="虚拟机">
          {(vms || !vmList.error) && (
            <RecordTable
              label="虚拟机"
              columns={[...vmColumns(hosts ?? []), { key: 'actions', head: '操作', width: '32%', cell: actionsOf }]}
              rows={vms}
              rowKey={({ id }) => id}
              empty="还没有虚拟机。"
            />
          )}
        </Subsection>
      </SectionCard>
      <VmAdminCredentialsGate platformCompanyId={companyId} vmId={adminVmId} onClose={() => setAdminVmId(undefined)} />
      {opening && (
        <ConsoleDrawer
          title="开虚拟机"
          sub="选择员工和宿主，再设置资源与管理员账号"
          busy={busy}
          onClose={() => setOpening(false)}
        >
          <OpenVmForm
            offer={{ access: access.data, hosts: hosts ?? [], macosEnabled, adminEnabled }}
            vms={vms ?? []}
            error={action.error}
            busy={busy}
            onSubmit={create}
          />
        </ConsoleDrawer>
      )}
    </>
  )
}
