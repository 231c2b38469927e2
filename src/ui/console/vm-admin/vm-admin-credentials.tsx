import { type ReactNode, useState } from 'react'
import { type VmAdminEntry, type VmAdminList, type VmAdminSettings, vmAdminApi } from '@/core/api/computers/vm-admin'
import type { Translate } from '@/core/i18n'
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
import { useConsoleText } from '../console-text'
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
  const t = useConsoleText(Boolean(platformCompanyId))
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
          <CardHead icon={<IconMonitor />} title={t('rt.vmAdmin.title')} />
          <Preamble t={t} list={list}>
            {list.data?.vms.map((vm) => (
              <div key={vm.vmId} className="kv-row kv-row-flush">
                <div className="kv-row-main">
                  <b className="kv-row-title">
                    {vm.name} <small className="kv-hint">{vm.vmId}</small>
                  </b>
                  <Standing t={t} vm={vm} />
                </div>
                <Button
                  size="small"
                  aria-label={t('rt.vmAdmin.accountOf', { name: vm.name || vm.vmId })}
                  onClick={() => setChosenId(vm.vmId)}
                >
                  {t('rt.vmAdmin.account')}
                </Button>
              </div>
            ))}
          </Preamble>
        </Card>
      )}
      {chosenId && <ChosenVm t={t} list={list} vmId={chosenId} platformCompanyId={platformCompanyId} onClose={close} />}
    </>
  )
}

function Preamble({
  t,
  list,
  error,
  busy,
  children,
}: {
  t: Translate
  list: Resource<VmAdminList>
  error?: string
  busy?: boolean
  children: ReactNode
}) {
  const failure = error ?? list.error
  return (
    <div className="grid gap-3">
      <div className="flex items-start justify-between gap-3">
        <p className="kv-hint">{t('rt.vmAdmin.hint')}</p>
        <Button size="small" className="flex-none" icon={<IconRefresh />} disabled={busy} onClick={list.reload}>
          {t('rt.vmAdmin.refresh')}
        </Button>
      </div>
      {failure && <FieldError>{failure}</FieldError>}
      {!list.data && list.loading && <p className="kv-hint">{t('rt.vmAdmin.loading')}</p>}
      {list.data?.vms.length === 0 && <p className="kv-hint">{t('rt.vmAdmin.empty')}</p>}
      {children}
    </div>
  )
}

const Standing = ({ t, vm }: { t: Translate; vm: VmAdminEntry }) => (
  <div>
    <p>{accountText(t, vm)}</p>
    {obstaclesOf(t, vm).map((text) => (
      <p key={text} className="kv-text-amber">
        {text}
      </p>
    ))}
  </div>
)

function ChosenVm({
  t,
  list,
  vmId,
  platformCompanyId,
  onClose,
}: VmAdminProps & { t: Translate; list: Resource<VmAdminList>; vmId: string; onClose(): void }) {
  const api = vmAdminApi(platformCompanyId)
  const { busy, error, secret, run, hide } = useVmAdminRequests(t)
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

  const title = t('rt.vmAdmin.accountTitle', { name: vm?.name || t('rt.vmAdmin.vm') })
  const sub = dotted(vm?.name, vmId)
  const content = (
    <Preamble t={t} list={list} error={error} busy={busy}>
      {list.data && !vm && <p>{t('rt.vmAdmin.gone')}</p>}
      {vm && <Standing t={t} vm={vm} />}
      {vm && !editing && (
        <div className="kv-actions">
          <Button ref={revealButton} disabled={!isReady} busy={busy} onClick={reveal}>
            {t('rt.vmAdmin.reveal')}
          </Button>
          <Button
            ref={editButton}
            disabled={
              busy || !vm.supported || credential?.state === 'pending' || (isUnsettled(vm) && !vm.canReplaceConflict)
            }
            onClick={() => edit(true)}
          >
            {credential?.errorCode === 'account_conflict'
              ? t('rt.vmAdmin.replace')
              : t(credential ? 'rt.vmAdmin.reset' : 'rt.vmAdmin.set')}
          </Button>
        </div>
      )}
      {shown && (
        <div role="status" className="kv-note">
          <p>{t('rt.vmAdmin.shownAccount', { name: shown.username })}</p>
          <p>
            {t('rt.vmAdmin.shownPassword')} <code className="select-all break-all">{shown.password}</code>
          </p>
          <p>{t('rt.vmAdmin.shownHint')}</p>
          <div className="kv-actions">
            <Button size="small" onClick={hide}>
              {t('rt.vmAdmin.hide')}
            </Button>
          </div>
        </div>
      )}
      {vm && editing && <SettingForm t={t} vm={vm} busy={busy} onSave={save} onCancel={() => edit(false)} />}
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
