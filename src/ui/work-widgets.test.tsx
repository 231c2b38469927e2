import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { ActivityItem } from '@/core/api/company/activity'
import type { Person } from '@/core/api/company/participants'
import type { WorkRow } from '@/core/api/work/work-items'
import { openBoardCard, openDocument, openEmployee } from '@/core/navigation/openers'
import { ActivityFeed } from './activity-feed'
import { DocumentList } from './document-list'
import { WorkTable } from './work-table'

vi.mock('@/core/navigation/openers')

const at = '2024-05-20T00:00:00Z'

test.each([
  ['human', [['board', 'card']], []],
  ['agent', [], [['ada']]],
] as const)('pressing a row’s %s opens one page', (kind, cards, employees) => {
  vi.clearAllMocks()
  const assignee = { id: 'ada', kind, name: 'Ada', initial: 'A' } as Person
  const row = { boardId: 'board', cardId: 'card', title: 'Glaze', status: 'doing', assignee, updatedAt: at } as WorkRow
  render(<WorkTable rows={[row]} empty="" />)
  fireEvent.click(screen.getByRole('button', { name: 'Ada' }))
  expect(vi.mocked(openBoardCard).mock.calls).toEqual(cards)
  expect(vi.mocked(openEmployee).mock.calls).toEqual(employees)
})

test('a long feed folds only where it is asked to', () => {
  const items = [...'abcdefghij'].map((id): ActivityItem => ({ id, kind: 'card_comment', at }))
  const { rerender } = render(<ActivityFeed items={items} empty="" />)
  expect(screen.getAllByRole('button')).toHaveLength(10)
  rerender(<ActivityFeed items={items} empty="" initial={6} />)
  expect(screen.getAllByRole('button')).toHaveLength(7)
  fireEvent.click(screen.getByRole('button', { expanded: false, name: /10/ }))
  expect(screen.getAllByRole('button')).toHaveLength(11)
})

test('what stands beside a document does not open it', () => {
  const trailing = () => <button type="button">Remove</button>
  const { container } = render(
    <DocumentList docs={[{ id: 'abc', title: '', updatedAt: at }]} empty="" trailing={trailing} />,
  )
  fireEvent.click(screen.getByText('Remove'))
  expect(openDocument).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('—'))
  expect(openDocument).toHaveBeenCalledWith('abc')
  expect(container.querySelector('.kv-tone-amber')).not.toBeNull()
})
