import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ConfirmHost, confirmDialog, confirmQuestion } from './confirm'

const button = (name: string) => screen.getByRole('button', { name })
const shown = () => screen.queryByRole('alertdialog')?.textContent

test('confirmations come one at a time, each with its own focus and answer', async () => {
  const host = render(<ConfirmHost />)
  let answers: Promise<boolean>[] = []
  act(() => {
    answers = [
      confirmQuestion('删除？ 真的？不能恢复。'),
      confirmDialog({ title: '重发', focusCancel: true }),
      confirmQuestion('没有问号'),
    ]
  })
  expect(screen.getByRole('alertdialog', { name: '删除？' }).textContent).toBe('删除？真的？不能恢复。取消继续')
  expect(document.activeElement).toBe(button('继续'))
  fireEvent.keyDown(button('继续'), { key: 'Escape', isComposing: true })
  fireEvent.click(button('继续'))

  expect(shown()).toBe('重发取消确认')
  expect(document.activeElement).toBe(button('取消'))
  fireEvent.keyDown(button('取消'), { key: 'Escape' })

  expect(shown()).toBe('没有问号取消继续')
  host.unmount()
  expect(await Promise.all(answers)).toEqual([true, false, false])
})

test('without a host the browser asks, with what there is of plain text', async () => {
  const confirm = vi.fn(() => true)
  vi.stubGlobal('confirm', confirm)
  expect(await confirmQuestion('删除？不能恢复。')).toBe(true)
  await confirmDialog({ title: '删除？', body: <p>不能恢复。</p> })
  expect(confirm.mock.calls).toEqual([['删除？\n\n不能恢复。'], ['删除？']])
  vi.unstubAllGlobals()
})
