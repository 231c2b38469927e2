import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

test('on Windows a menu button has the app drop its own menu beneath it', async () => {
  const showMenu = vi.fn()
  window.mirvox = { isDesktop: true, platform: 'win32', window: { showMenu } }
  const { WindowTitleBar } = await import('./window-title-bar')
  render(<WindowTitleBar />)
  const edit = screen.getByRole('button', { name: '编辑' })
  edit.getBoundingClientRect = () => new DOMRect(60, 8, 40, 28)
  fireEvent.click(edit)
  expect(showMenu).toHaveBeenCalledWith({ menu: 'edit', locale: 'zh-CN', x: 60, y: 36 })
})
