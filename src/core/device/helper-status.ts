import { useEffect, useState } from 'react'
import { useSession, useUserId } from '../session/session'
import { isComputerOn, useComputers } from '../stores/computers'
import { getComputerHelper } from './bridge'
import type { ComputerHelperStatus } from './computer-helper'

const POLL_MS = 4000

/** The newest answer of the desktop app's agent host: `null` before the first, and outside the desktop app. */
export function useHelperStatus(): ComputerHelperStatus | null {
  const [status, setStatus] = useState<ComputerHelperStatus | null>(null)
  useEffect(() => {
    const helper = getComputerHelper()
    if (!helper) return
    const ask = () => helper.status().then(setStatus, () => {})
    void ask()
    const timer = setInterval(ask, POLL_MS)
    return () => clearInterval(timer)
  }, [])
  return status
}

/** The person's role in the company that this computer works for, else in the active one. */
export const useHostRole = (status: ComputerHelperStatus | null) =>
  useSession(
    ({ companies, activeCompanyId }) => companies.find(({ id }) => id === (status?.companyId ?? activeCompanyId))?.role,
  )

/** With what the server says of this computer: `online` is `null` while nobody is signed in to ask it. */
export function useComputerHelper() {
  const status = useHelperStatus()
  const signedIn = useUserId() !== null
  const reported = useComputers(({ byId }) => byId[status?.computerId ?? '']?.status)
  return { status, online: signedIn ? isComputerOn(reported) : null }
}

/** The computer is there for digital employees alone. Older apps know only `hostMode`. */
export const isDedicatedHost = ({ purpose, hostMode }: Pick<ComputerHelperStatus, 'purpose' | 'hostMode'>) =>
  purpose ? purpose === 'host' : hostMode === true
