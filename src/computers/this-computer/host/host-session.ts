import { useEffect } from 'react'
import { applyMe } from '@/core/session/me'
import { useSession } from '@/core/session/session'
import { askWhoseToken } from '@/core/session/whose-token'
import { useComputers } from '@/core/stores/computers'
import { usePoll } from '@/core/use-poll'

const HOST_CONSOLE_COMPUTERS_REFRESH_MS = 30_000

/** The console stands before the sign-in gate, so it finds out by itself whose token the device holds. */
export function useHostSession(): void {
  const token = useSession((session) => session.token)
  const hasCompanies = useSession(({ companies }) => companies.length > 0)

  useEffect(() => {
    if (!token) return
    if (!hasCompanies)
      return askWhoseToken(token, { onAnswer: applyMe, onRefusal: () => useSession.getState().clear() })
    void useComputers.getState().load()
  }, [token, hasCompanies])
  const { refresh } = useComputers.getState()
  usePoll(Boolean(token) && hasCompanies, HOST_CONSOLE_COMPUTERS_REFRESH_MS, refresh, { whileHidden: true })
}
