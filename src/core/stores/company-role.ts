// What the person may do in the active company. Screens only hide things by it: the server checks every right itself.
import type { CompanyRole } from '../api/account/account'
import { errorMessage } from '../errors'
import type { BaseTranslate } from '../i18n'
import { effectiveRole, isCompanyManager } from '../rules/company/roles'
import { useSession } from '../session/session'
import { errorCode } from '../transport/api-error'
import { useFeatureFlag, useFeatures, usePlatformProvisioning } from './features'

const useMembershipRole = () =>
  useSession(({ companies, activeCompanyId }) => companies.find(({ id }) => id === activeCompanyId)?.role)

export function useCompanyRole(): CompanyRole {
  const answeredRole = useFeatures(({ role }) => role)
  return effectiveRole(useMembershipRole() ?? answeredRole)
}

export const useIsManager = () => isCompanyManager(useMembershipRole())

export function useCanSelfServeHire(): boolean {
  const provisioned = usePlatformProvisioning()
  const offered = useFeatureFlag('kovra_self_serve_agents')
  return isCompanyManager(useCompanyRole()) && provisioned && offered
}

export function useSelfServeComputerChoice(): boolean {
  const hiring = useFeatureFlag('kovra_self_serve_agents')
  return useFeatureFlag('kovra_self_serve_computer_choice') && hiring
}

export function useCanChooseSelfServeComputer(): boolean {
  const offered = useSelfServeComputerChoice()
  return isCompanyManager(useCompanyRole()) && offered
}

export const workspaceErrorText = (error: unknown, t: BaseTranslate) =>
  errorCode(error) === 'self_serve_disabled' ? t('kovra.workspace.noneBody') : errorMessage(error)
