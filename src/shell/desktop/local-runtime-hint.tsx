import { useComputerHelper, useHostCompany } from '@/core/device/helper-status'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { isCompanyManager } from '@/core/rules/company/roles'
import { computerHelperState, HOST_RUNTIME_TONES, hostRuntimeStatus } from '@/core/rules/computers/this-computer'
import { Badge } from '@/ui/badge'

/** In the desktop app: how the digital employees' runtime on this computer is doing. */
export function LocalRuntimeHint() {
  const t = useTranslate()
  const { status, online } = useComputerHelper()
  const role = useHostCompany(status)?.role
  const state = hostRuntimeStatus(computerHelperState({ status, online }), status)
  if (!state) return null

  const manages = isCompanyManager(role)
  const badge = (
    <Badge tone={HOST_RUNTIME_TONES[state]} dot title={manages ? undefined : t('shell.localRuntime.hintMember')}>
      {t(`shell.localRuntime.${state}`)}
    </Badge>
  )
  if (!manages) return badge
  return (
    <button
      type="button"
      className="flex"
      title={t('shell.localRuntime.hint')}
      onClick={() => useKovraNav.getState().go({ name: 'admin', tab: 'runtime' })}
    >
      {badge}
    </button>
  )
}
