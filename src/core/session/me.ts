import { api } from '../api'
import type { Me } from '../api/account/account'
import { getToken, useSession } from './session'

export function applyMe(me: Me, suggestedCompanyId = me.activeCompanyId): void {
  const session = useSession.getState()
  session.setServerCapabilities(me.serverCapabilities)
  session.setMe(me.user, me.companies, suggestedCompanyId)
  session.markReady()
}

/** Reads person and companies anew. The answer to a token that has been replaced meanwhile is dropped. */
export async function reloadMe(suggestedCompanyId?: string): Promise<void> {
  const token = getToken()
  const me = await api.authMe()
  if (token === getToken()) applyMe(me, suggestedCompanyId)
}
