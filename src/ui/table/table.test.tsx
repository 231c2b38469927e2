import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AdminPager } from './admin-pager'
import { type Column, DataTable } from './data-table'

test.each([
  [100, 0, '', []],
  [1000, 400, '第 401–500 条，共 1000 条 上一页 1 2 … 4 5 6 … 9 10 下一页', [300, 0, 100, 300, 500, 800, 900, 500]],
  [250, 200, '第 201–250 条，共 250 条 上一页 1 2 3 下一页', [100, 0, 100]],
])('the pager over %i rows from %i reads "%s"', (total, offset, text, offsets) => {
  const onPage = vi.fn()
  const { container, rerender } = render(<AdminPager total={total} pageSize={100} offset={offset} onPage={onPage} />)
  const pressAll = () => screen.queryAllByRole('button').map((button) => fireEvent.click(button))
  expect([...container.querySelectorAll('span, button')].map((each) => each.textContent).join(' ')).toBe(text)
  pressAll()
  rerender(<AdminPager loading total={total} pageSize={100} offset={offset} onPage={onPage} />)
  pressAll()
  expect(onPage.mock.calls.flat()).toEqual(offsets)
})

test('a row opens by click and by key but not through a control in it, and a failed refresh keeps the rows', () => {
  const onOpen = vi.fn()
  const columns: Column<number | null>[] = [
    { key: 'count', head: 'Count', cell: (count) => count },
    { key: 'tools', cell: (count) => <button type="button">edit {count}</button> },
  ]
  const failure = { error: 'Offline', reload() {} }
  render(<DataTable label="Counts" rows={[0, null]} rowKey={String} empty="" {...{ columns, failure, onOpen }} />)
  expect(screen.getByRole('alert').textContent).toContain('Offline')

  fireEvent.click(screen.getByText('edit 0'))
  fireEvent.keyDown(screen.getByText('edit 0'), { key: 'Enter' })
  fireEvent.click(screen.getByText('—'))
  fireEvent.keyDown(screen.getByRole('row', { name: '0 edit 0' }), { key: 'Enter' })
  expect(onOpen.mock.calls).toEqual([[null], [0]])
})
