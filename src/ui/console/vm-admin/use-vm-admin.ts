import { useCallback, useEffect, useRef, useState } from 'react'
import type { VmAdminSecret } from '@/core/api/computers/vm-admin'
import { isDocumentHidden } from '@/core/device/attention'
import type { Translate } from '@/core/i18n'
import { vmAdminErrorText } from './texts'

const SHOWN_MS = 60_000

interface State {
  busy?: boolean
  error?: string
  secret?: VmAdminSecret
}

/** One request at a time, and the password that one may bring. After `hide`, no earlier answer is shown, however late. */
export function useVmAdminRequests(t: Translate) {
  const [state, setState] = useState<State>({})
  const generation = useRef(0)
  const hide = useCallback(() => {
    generation.current++
    setState({})
  }, [])

  async function run(request: () => Promise<VmAdminSecret | undefined>): Promise<boolean> {
    const own = ++generation.current
    setState({ busy: true })
    const outcome: State = await request().then(
      (secret) => ({ secret }),
      (failure) => ({ error: vmAdminErrorText(t, failure) }),
    )
    if (own !== generation.current) return false
    setState(outcome)
    return !outcome.error
  }

  useEffect(() => {
    const hideOutOfSight = () => isDocumentHidden() && hide()
    document.addEventListener('visibilitychange', hideOutOfSight)
    return () => document.removeEventListener('visibilitychange', hideOutOfSight)
  }, [hide])

  useEffect(() => {
    if (!state.secret) return
    const timer = setTimeout(hide, SHOWN_MS)
    return () => clearTimeout(timer)
  }, [state.secret, hide])

  return { ...state, run, hide }
}
