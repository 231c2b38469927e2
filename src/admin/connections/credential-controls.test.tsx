import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { extendedApi } from '@/core/api/extended'
import type { CompanyConnection } from '@/core/api/inbox/connections'
import { translate } from '@/core/i18n'
import { useNotice, useOutdating } from '../notice'
import { CredentialControls } from './credential-controls'

const connection: CompanyConnection = {
  id: 'forge',
  name: 'Forge',
  type: 'gitea',
  status: 'ready',
  credential: null,
  lastProbeAt: null,
  lastProbeResult: null,
  credentialMode: 'per_agent',
  execution: 'server',
  config: {},
  credentialKinds: [],
  bindings: [],
  accounts: [],
}

test.each([
  [1, "an employee's own account", 'ava'],
  [0, 'the shared credential', undefined],
])('the list is read %i times after a failed request to test %s', async (reads, _, agentId) => {
  vi.spyOn(extendedApi, 'probeAccount').mockRejectedValue(new Error('offline'))
  vi.spyOn(extendedApi, 'probeConnection').mockRejectedValue(new Error('offline'))
  const onChanged = vi.fn()
  function Controls() {
    const connector = { connection, handoffs: null, notice: useNotice(), onChanged }
    return <CredentialControls connector={connector} agentId={agentId} hasCredential savedText="Saved" />
  }
  render(<Controls />)
  await act(async () => fireEvent.click(screen.getByRole('button', { name: translate('conn.probe') })))
  expect(onChanged).toHaveBeenCalledTimes(reads)
})

test('an outcome goes when a colleague changes what it is about, but not with the change that it came with', async () => {
  const { result, rerender } = renderHook(
    ({ state }) => {
      const notice = useNotice()
      useOutdating(notice, state)
      return notice
    },
    { initialProps: { state: 'untested' } },
  )
  const fail = async () => {
    rerender({ state: 'failed' })
    throw new Error('refused')
  }
  await act(async () => void (await result.current.run(fail, '')))
  expect(result.current.error).toBe('refused')
  rerender({ state: 'passed' })
  expect(result.current.error).toBeNull()
})
