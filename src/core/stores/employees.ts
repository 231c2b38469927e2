import { useCallback } from 'react'
import { api } from '../api'
import { type SelfServeHireValues, selfServeHirePayload } from '../rules/employees/hiring'
import { useComputers } from './computers'

/** One for each hire dialog, sent with every attempt from it, so that a retry never hires twice. */

export const createSelfServeAgent = (values: SelfServeHireValues, requestId: string) =>
  api.createAgent(selfServeHirePayload(values, requestId), 'self-serve')

/** A test of whether an employee's computer is online; `null` while that isn't known. */
export function useAgentComputerOnline(): (agent: { computerId?: string | null }) => boolean | null {
  const byId = useComputers((computers) => computers.byId)
  const loaded = useComputers((computers) => computers.loaded)
  return useCallback(
    ({ computerId }) => {
      if (!computerId) return null
      const computer = byId[computerId]
      if (computer) return computer.kind === 'cloud' || computer.status !== 'offline'
      return loaded ? false : null
    },
    [byId, loaded],
  )
}
