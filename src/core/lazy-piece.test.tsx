import { act, render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { lazyPiece } from './lazy-piece'

const outage = vi.hoisted(() => ({ end: () => {}, learnRelease: (_isNew: boolean) => {} }))
vi.mock('./new-release', () => ({
  reloadIfReleased: () => new Promise<boolean>((resolve) => (outage.learnRelease = resolve)),
}))
vi.mock('./transport/events', () => ({
  onEvent(_type: string, listener: () => void) {
    outage.end = listener
    return () => {}
  },
}))

test('a piece that fails in an outage comes with the line, though the question for a new release still hangs', async () => {
  const load = vi.fn(async () => () => 'here')
  load.mockRejectedValueOnce(new Error('Failed to fetch dynamically imported module'))
  const onFailure = vi.fn()
  const Piece = lazyPiece(load, { onFailure })
  const { container } = render(<Piece />)
  await act(async () => {})
  await act(async () => outage.end())
  await act(async () => outage.learnRelease(false))
  expect([container.textContent, onFailure.mock.calls]).toEqual(['here', []])
})
