import { useEffect, useRef, useState } from 'react'
import { api } from '@/core/api'
import type { Company, InvitationPreview } from '@/core/api/company/companies'
import { errorMessage } from '@/core/errors'
import { reloadMe } from '@/core/session/me'
import { useSession } from '@/core/session/session'
import { errorCode } from '@/core/transport/api-error'
import { useLatest } from '@/ui/use-latest'
import { useRequest } from '@/ui/use-request'
import { clearPendingInvite } from '../entry/address'

async function learnOfMembership(companyId: string): Promise<void> {
  try {
    await reloadMe(companyId)
  } catch {
    const { user, companies, setActiveCompany, setMe } = useSession.getState()
    if (companies.some(({ id }) => id === companyId)) return setActiveCompany(companyId)
    const listed = await api.listCompanies().catch(() => null)
    if (listed && user) setMe(user, listed, companyId)
  }
}

/** What an invitation is worth to whoever is signed in. A signed-in person joins a valid one without a press. */
export function useInvitation(token: string, onJoined: (company: Company) => void) {
  const sessionToken = useSession((session) => session.token)
  const [checked, setChecked] = useState<{ sessionToken: string | null; preview?: InvitationPreview; error?: string }>()
  const [attempt, setAttempt] = useState(0)
  const [isFull, setIsFull] = useState(false)
  const { busy: joining, error: joinError, run } = useRequest()
  const { preview, error: loadError } = checked?.sessionToken === sessionToken ? checked : {}

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt is a reason to ask again
  useEffect(() => {
    let wanted = true
    api.previewInvitation(token).then(
      (preview) => wanted && setChecked({ sessionToken, preview }),
      (error) => wanted && setChecked({ sessionToken, error: errorMessage(error) }),
    )
    return () => {
      wanted = false
    }
  }, [token, sessionToken, attempt])

  function reload() {
    setChecked(undefined)
    setAttempt(attempt + 1)
  }

  const join = () =>
    run(async () => {
      const { company } = await api.acceptInvitation(token).catch((error) => {
        setIsFull(errorCode(error) === 'human_seat_limit_reached')
        throw error
      })
      await learnOfMembership(company.id)
      clearPendingInvite()
      onJoined(company)
    })

  const latestJoin = useLatest(join)
  const triedWith = useRef<string | null>(null)
  useEffect(() => {
    if (!sessionToken || preview?.status !== 'valid' || triedWith.current === sessionToken) return
    triedWith.current = sessionToken
    void latestJoin.current()
  }, [sessionToken, preview, latestJoin])

  return { preview, loadError, reload, joining, joinError, isFull, join }
}
