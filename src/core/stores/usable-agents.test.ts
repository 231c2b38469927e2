// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { UsableAgents } from '../api/company/participants'
import { extendedApi } from '../api/extended'
import { useSession } from '../session/session'
import { useFeatures } from './features'
import { useCanReadBudgets, useUsableAgentFilter } from './usable-agents'

afterEach(cleanup)

test("all callers share one request, and a company's late answer hides nobody in the next", async () => {
  const waiting: ((answer: UsableAgents) => void)[] = []
  vi.spyOn(extendedApi, 'usableAgents').mockImplementation(() => new Promise((resolve) => waiting.push(resolve)))
  const answer = (request: number, hidden: string, headOf: string[]) =>
    act(async () => waiting[request]?.({ outOfScope: [hidden], headOf, canReadBudgets: headOf.length > 0 }))
  function enter(companyId: string) {
    useSession.getState().setActiveCompany(companyId)
    useFeatures.setState({ status: 'ready', companyId })
  }

  enter('a')
  const { result } = renderHook(() => {
    const isUsable = useUsableAgentFilter()
    return { offered: ['x', 'y'].filter((id) => isUsable({ id, kind: 'agent' })), budgets: useCanReadBudgets(true) }
  })
  expect(waiting).toHaveLength(1)

  act(() => enter('b'))
  await answer(0, 'x', ['sales'])
  expect(result.current).toEqual({ offered: ['x', 'y'], budgets: false })
  await answer(1, 'y', ['support'])
  expect(result.current).toEqual({ offered: ['x'], budgets: true })
})
