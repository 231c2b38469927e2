// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

test('the page follows the system only while that is the choice, and follows other tabs', async () => {
  const scheme = Object.assign(new EventTarget(), { matches: true })
  const turnSystem = (dark: boolean) => Object.assign(scheme, { matches: dark }).dispatchEvent(new Event('change'))
  const isDark = () => document.documentElement.classList.contains('dark')
  vi.stubGlobal('matchMedia', () => scheme)
  localStorage.setItem('mirvox.appearance', 'sepia')

  const { useAppearance } = await import('./appearance')
  expect(isDark()).toBe(true)
  turnSystem(false)
  expect(isDark()).toBe(false)

  useAppearance.getState().setAppearance('light')
  turnSystem(true)
  expect([isDark(), localStorage.getItem('mirvox.appearance')]).toEqual([false, 'light'])

  window.dispatchEvent(new StorageEvent('storage', { key: 'mirvox.appearance', newValue: null }))
  expect([isDark(), useAppearance.getState().appearance]).toEqual([true, 'system'])
})
