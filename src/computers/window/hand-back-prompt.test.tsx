import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useStatusToast } from '@/core/stores/status-toast'
import { HandBackPrompt } from './hand-back-prompt'

test('a hand-back that fails closes the window all the same, and is said in the status line', async () => {
  const session = { busy: false, release: () => Promise.reject(new Error('The computer did not answer')) }
  const onCloseWindow = vi.fn()
  render(<HandBackPrompt session={session} onCloseWindow={onCloseWindow} onCancel={() => {}} />)
  fireEvent.click(screen.getByRole('button', { name: /Hand back and close|交还并收起/ }))
  await waitFor(() => expect(onCloseWindow).toHaveBeenCalledOnce())
  expect(useStatusToast.getState().text).toMatch(/(paused: |暂停：)The computer did not answer/)
})
