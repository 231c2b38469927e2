import { useEffect, useState } from 'react'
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

/** The computer is there for digital employees alone. Older apps know only `hostMode`. */
export const isDedicatedHost = ({ purpose, hostMode }: Pick<ComputerHelperStatus, 'purpose' | 'hostMode'>) =>
  purpose ? purpose === 'host' : hostMode === true
