import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useLocale } from '@/core/i18n'
import { holdRequests } from '@/core/stores/held-server.fixture'
import { OutOfScopeAgentsList } from './out-of-scope-agents-list'

useLocale.setState({ locale: 'en' })

const server = holdRequests()
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

test('a failed request can be repeated, and a sent one is remembered through folding', async () => {
  render(<OutOfScopeAgentsList agents={[{ id: 'shi', name: 'Shi' }]} />)
  press('Show them')
  for (const status of [500, 200]) {
    press('Request access')
    await act(() => server.answer('POST /kovra/agent-access/shi/requests', {}, status))
    expect(screen.queryAllByRole('alert')).toHaveLength(status === 500 ? 1 : 0)
  }
  press('Hide')
  expect(screen.queryByRole('status')).toBeNull()
  press('Show them')
  expect(screen.getByRole('status').textContent).toContain('Request sent')
})
