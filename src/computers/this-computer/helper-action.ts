import { useState } from 'react'
import { bridgeErrorMessage } from '@/core/device/bridge'
import type { ComputerHelper, ComputerHelperStatus } from '@/core/device/computer-helper'
import { useRequest } from '@/ui/use-request'

type HelperCall = () => Promise<ComputerHelperStatus | null | undefined> | undefined

/** Runs one call of the helper and shows the status that it answers. Settles with whether it worked. */
export type Act = (call: HelperCall) => Promise<boolean>

/** What a screen hands to its sections. */
export interface HelperControls {
  bridge: ComputerHelper
  busy: boolean
  act: Act
}

/** A screen's calls run one at a time. Each leaves at most one message: its failure, or what it has to report. */
export function useHelperAction(setStatus: (status: ComputerHelperStatus) => void, afterwards?: () => unknown) {
  const { busy, error, run } = useRequest(bridgeErrorMessage)
  const [report, setReport] = useState<string | null>(null)

  const act: Act = async (call) => {
    if (busy) return false
    setReport(null)
    return run(async () => {
      const status = await call()
      if (status) setStatus(status)
      await afterwards?.()
    })
  }

  return { busy, error, act, report, setReport }
}

/** A section says a failure beside its own buttons too, so that it is plain which of them failed. */
export function useSectionAction(screenAct: Act) {
  const [error, setError] = useState<string | null>(null)

  async function reporting<Answer>(call: () => Answer | Promise<Answer>): Promise<Answer> {
    setError(null)
    try {
      return await call()
    } catch (failure) {
      setError(bridgeErrorMessage(failure))
      throw failure
    }
  }

  const act: Act = (call) => screenAct(() => reporting(call))
  /** For a question that changes nothing, and so leaves the screen's other buttons alone. */
  const ask = (question: () => Promise<unknown>) => reporting(question).catch(() => {})
  return { error, act, ask }
}
