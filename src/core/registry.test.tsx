import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { Component, type ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { provideSlots, Slot } from './registry'
import { useStatusToast } from './stores/status-toast'

class Boundary extends Component<{ children: ReactNode }> {
  state = { failed: false }
  static getDerivedStateFromError = () => ({ failed: true })
  render = () => (this.state.failed ? 'the boundary' : this.props.children)
}

const unreachable = () => Promise.reject(new TypeError('offline'))

afterEach(cleanup)

test('a dialog whose code can’t be fetched closes and says so, and comes the next time', async () => {
  provideSlots({
    CreateGroupDialog: vi
      .fn()
      .mockImplementationOnce(unreachable)
      .mockResolvedValue(() => 'the dialog'),
  })
  const onClose = vi.fn()
  const dialog = <Slot name="CreateGroupDialog" props={{ onClose }} fallback="a stand-in" />
  const { container } = render(dialog, { wrapper: Boundary })
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect([container.textContent, useStatusToast.getState().text]).toEqual([
    'a stand-in',
    expect.stringContaining('offline'),
  ])
  render(dialog)
  await screen.findByText('the dialog')
})

test('a page whose code can’t be fetched leaves it to its boundary', async () => {
  provideSlots({ TodoPage: unreachable })
  render(<Slot whole name="TodoPage" props={{}} />, { wrapper: Boundary, onCaughtError() {} })
  await screen.findByText('the boundary')
})
