import { type ReactNode, useState } from 'react'
import { type VmAdminEntry, type VmAdminList, type VmAdminSettings, vmAdminApi } from '@/core/api/computers/vm-admin'
import { type Resource, useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { useSession } from '@/core/session/session'
import { useIsManager } from '@/core/stores/company-role'
import { usePoll } from '@/core/use-poll'
import { Button } from '../../button'
import { Card, CardHead } from '../../card'
import { FieldError } from '../../forms/form-field'
import { IconMonitor, IconRefresh } from '../../icons'
import { useFocusAfter } from '../../layers/focus'
import { ModalDialog } from '../../layers/modal-dialog'
import { ConsoleDrawer } from '../console-drawer'
import { SettingForm } from './setting-form'
import { accountText, obstaclesOf } from './texts'
import { useVmAdminRequests } from './use-vm-admin'

const POLL_MS = 10_000

interface VmAdminProps {
  /** In the operators' console, which also names the VM. */
  platformCompanyId?: string
  vmId?: string
  onClose?(): void
}

export function VmAdminCredentialsGate(props: VmAdminProps) {
  const isManager = useIsManager()
  const epoch = useSession((session) => session.contextEpoch)
  if (!props.platformCompanyId && !isManager) return null
  return <VmAdminCredentialsPanel key={`${epoch}:${props.platformCompanyId}:${props.vmId}`} {...props} />
}

const isUnsettled = ({ credential }: VmAdminEntry) => credential?.state === 'pending' || credential?.state === 'error'

function VmAdminCredentialsPanel({ platformCompanyId, vmId, onClose }: VmAdminProps) {
  const api = vmAdminApi(platformCompanyId)
  const list = useResource(`vm-admin:${api.base}`, api.list)
  const [chosenId, setChosenId] = useState(vmId)
  usePoll(list.data?.vms.some(isUnsettled) ?? false, POLL_MS, list.reload)
  if (list.data?.enabled === false) return null

  function close() {
    setChosenId(undefined)
    onClose?.()
  }

  return (
    <>
      {!platformCompanyId && (
        <Card>
          <CardHead icon={<IconMonitor />} title="Mac 虚拟机管理员" />
          <Preamble list={list}>
            {list.data?.vms.map((vm) => (
              <div key={vm.vmId} className="kv-row kv-row-flush">
                <div className="kv-row-main">
                  <b className="kv-row-title">
                    {vm.name} <small className="kv-hint">{vm.vmId}</small>
                  </b>
                  <Standing vm={vm} />
                </div>
                <Button
                  size="small"
                  aria-label={`${vm.name || vm.vmId} 的管理员账号`}
                  onClick={() => setChosenId(vm.vmId)}
                >
                  管理员账号
                </Button>
              </div>
            ))}
          </Preamble>
        </Card>
      )}
      {chosenId && <ChosenVm list={list} vmId={chosenId} platformCompanyId={platformCompanyId} onClose={close} />}
    </>
  )
}

function Preamble({
  list,
  error,
  busy,
  children,
}: {
  list: Resource<VmAdminList>
  error?: string
  busy?: boolean
  children: ReactNode
}) {
  const failure = error ?? list.error
  return (
    <div className="grid gap-3">
      <div className="flex items-start justify-between gap-3">
        <p className="kv-hint">
          每台虚拟机使用独立的运维账号。企业所有者、管理员和平台管理员可以查看密码；查看与重设都会记入操作日志。
        </p>
        <Button size="small" className="flex-none" icon={<IconRefresh />} disabled={busy} onClick={list.reload}>
          刷新状态
        </Button>
      </div>
      {failure && <FieldError>{failure}</FieldError>}
      {!list.data && list.loading && <p className="kv-hint">正在读取管理员账号…</p>}
      {list.data?.vms.length === 0 && <p className="kv-hint">还没有 Mac 虚拟机。</p>}
      {children}
    </div>
  )
}

const Standing = ({ vm }: { vm: VmAdminEntry }) => (
  <div>
    <p>{accountText(vm)}</p>
    {obstaclesOf(vm).map((text) => (
      <p key={text} className="kv-text-amber">
        {text}
      </p>
    ))}
  </div>
)

function ChosenVm({
  list,
  vmId,
  platformCompanyId,
  onClose,
}: VmAdminProps & { list: Resource<VmAdminList>; vmId: string; onClose(): void }) {
  const api = vmAdminApi(platformCompanyId)
  const { busy, error, secret, run, hide } = useVmAdminRequests()
  const [editing, setEditing] = useState(false)
  const vm = list.data?.vms.find((each) => each.vmId === vmId)
  const credential = vm?.credential
  const isReady = credential?.state === 'ready'
  const shown = isReady && secret?.operationId === credential.operationId && secret
  const [revealButton, editButton] = [useFocusAfter(Boolean(shown)), useFocusAfter(editing)]

  function edit(open: boolean) {
    hide()
    setEditing(open)
  }

  async function save(requestId: string, settings: VmAdminSettings) {
    if (await run(() => api.set(vmId, requestId, settings).then(() => undefined))) setEditing(false)
    list.reload()
  }

  // The password may be of a setting that the list hasn't heard of yet.
  const reveal = () => run(() => api.reveal(vmId)).then(list.reload)

  const title = `管理员账号 · ${vm?.name || 'Mac 虚拟机'}`
  const sub = dotted(vm?.name, vmId)
  const content = (
    <Preamble list={list} error={error} busy={busy}>
      {list.data && !vm && <p>这台虚拟机已不存在或不可管理。</p>}
      {vm && <Standing vm={vm} />}
      {vm && !editing && (
        <div className="kv-actions">
          <Button ref={revealButton} disabled={!isReady} busy={busy} onClick={reveal}>
            查看密码
          </Button>
          <Button
            ref={editButton}
            disabled={busy || !vm.supported || (isUnsettled(vm) && !vm.canReplaceConflict)}
            onClick={() => edit(true)}
          >
            {credential?.errorCode === 'account_conflict' ? '更换账号' : credential ? '重设密码' : '设置管理员'}
          </Button>
        </div>
      )}
      {shown && (
        <div role="status" className="kv-note">
          <p>账号：{shown.username}</p>
          <p>
            密码：<code className="select-all break-all">{shown.password}</code>
          </p>
          <p>60 秒后自动隐藏。输入到虚拟机的系统授权窗口中。</p>
          <div className="kv-actions">
            <Button size="small" onClick={hide}>
              隐藏密码
            </Button>
          </div>
        </div>
      )}
      {vm && editing && <SettingForm vm={vm} busy={busy} onSave={save} onCancel={() => edit(false)} />}
    </Preamble>
  )

  return platformCompanyId ? (
    <ConsoleDrawer title={title} sub={sub} busy={busy} onClose={onClose}>
      {content}
    </ConsoleDrawer>
  ) : (
    <ModalDialog title={title} subtitle={sub} width={560} held={busy} onClose={onClose}>
      {content}
    </ModalDialog>
  )
}
