import type { VmAdminEntry } from '@/core/api/computers/vm-admin'
import { type Translate, translateOr } from '@/core/i18n'
import { errorCode } from '@/core/transport/api-error'

export function vmAdminErrorText(t: Translate, error: unknown): string {
  const code = errorCode(error)
  return translateOr(t, code && `rt.vmAdmin.err.${code}`, t('rt.vmAdmin.err.unknown'))
}

export const accountText = (t: Translate, { credential }: VmAdminEntry) =>
  credential
    ? `${credential.username} · ${translateOr(t, `rt.vmAdmin.state.${credential.state}`, t('rt.vmAdmin.state.unknown'))}`
    : t('rt.vmAdmin.none')

/** What stands between the VM and a usable account. */
export function obstaclesOf(t: Translate, vm: VmAdminEntry): string[] {
  const failure = vm.credential?.errorCode
  const changedBehindUs = failure === 'account_conflict' && !vm.canReplaceConflict
  return [
    !vm.supported && t('rt.vmAdmin.err.vm_admin_host_unsupported'),
    !vm.hostReachable && t('rt.vmAdmin.hostOffline'),
    vm.desiredState === 'stopped' && t('rt.vmAdmin.stopped'),
    changedBehindUs ? t('rt.vmAdmin.apply.changed') : failure && translateOr(t, `rt.vmAdmin.apply.${failure}`, ''),
  ].filter((text): text is string => Boolean(text))
}
