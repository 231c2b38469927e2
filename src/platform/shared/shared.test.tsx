import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { OneTimeSecretDialog } from './one-time-secret'
import { ConsoleView, PageTabs } from './widgets'

test('a secret that is shown only once stays through stray presses until it has been copied', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const onClose = vi.fn()
  render(
    <ConsoleDrawer title="配对" onClose={onClose}>
      <OneTimeSecretDialog title="配对码" value="KV-1234" />
    </ConsoleDrawer>,
  )
  const strayPress = () => fireEvent.mouseDown(document.querySelector('.kv-modal-overlay') as Element)
  strayPress()
  expect(onClose).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('复制'))
  await screen.findByText('已复制')
  strayPress()
  expect(onClose).toHaveBeenCalledOnce()
})

test('a tab that is chosen from far down the last one begins at its top', () => {
  const page = (active: string) => (
    <ConsoleView>
      <PageTabs
        label="企业页"
        tabs={['电脑', '成员'].map((key) => ({ key, label: key }))}
        active={active}
        onChange={() => {}}
      />
    </ConsoleView>
  )
  const { container, rerender } = render(page('电脑'))
  const scroller = container.firstElementChild as HTMLElement
  scroller.scrollTop = 900
  rerender(page('电脑'))
  expect(scroller.scrollTop).toBe(900)
  rerender(page('成员'))
  expect(scroller.scrollTop).toBe(0)
})
