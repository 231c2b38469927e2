import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useLocale } from '@/core/i18n'
import { holdRequests } from '@/core/stores/held-server.fixture'
import { OutOfScopeAgentsList } from './out-of-scope-agents-list'

useLocale.setState({ locale: 'en' })

const server = holdRequests()
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

const shi = { id: 'shi', name: 'Shi' }
const access = (fields: object) => act(() => server.answer('GET /kovra/agent-access/shi', { agent: shi, ...fields }))

test('a failed request can be repeated, and a sent one is remembered through folding', async () => {
  render(<OutOfScopeAgentsList agents={[shi]} />)
  press('Show them')
  await access({ canRequest: true, pending: null })
  for (const status of [500, 200]) {
    press('Request access')
    await act(() => server.answer('POST /kovra/agent-access/shi/requests', {}, status))
    expect(screen.queryAllByRole('alert')).toHaveLength(status === 500 ? 1 : 0)
  }
  for (const _ of ['sent', 'unfolded again']) {
    await access({ canRequest: true, pending: { expiresAt: '' } })
    expect(screen.getByRole('status').textContent).toContain('Request sent')
    press('Hide')
    press('Show them')
  }
})

test('whoever takes no requests has no button for one', async () => {
  render(<OutOfScopeAgentsList agents={[shi]} />)
  press('Show them')
  await access({ canRequest: false, pending: null })
  expect(screen.queryByRole('button', { name: 'Request access' })).toBeNull()
  expect(screen.getByText(/Ask an owner/)).toBeTruthy()
})
