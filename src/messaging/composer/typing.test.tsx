import { render, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { api } from '@/core/api'
import { useLocale } from '@/core/i18n'
import { TypingIndicator } from './typing-indicator'
import { useTypingEmitter } from './use-typing-emitter'

test('typing is signalled every few seconds, and ends with a pause, a blank text or the composer', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const emit = vi.spyOn(api, 'emitTyping').mockResolvedValue({})
  const signals = () => emit.mock.calls.map(([, done]) => (done ? '.' : 't')).join('')
  const { result, unmount } = renderHook(() => useTypingEmitter('c1'))

  for (let key = 0; key < 50; key++) {
    result.current('word')
    vi.advanceTimersByTime(200)
  }
  expect(signals()).toBe('tttt')
  vi.advanceTimersByTime(2000)
  for (const text of ['a', '\u200B', 'b']) {
    result.current(text)
    vi.advanceTimersByTime(1)
  }
  unmount()
  vi.advanceTimersByTime(5000)
  expect(signals()).toBe('tttt.t.t.')
})

test.each([
  ['', ''],
  ['A', 'A reading…'],
  ['AB', 'A and B are typing…'],
  ['ABC', 'A, B and C are typing…'],
  ['ABCDE', 'A, B and 3 more are typing…'],
])('the line for "%s"', async (names, line) => {
  await useLocale.getState().setLocale('en')
  expect(render(<TypingIndicator names={[...names]} activityLabel="reading" />).container.textContent).toBe(line)
})
