import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { PickerMode } from '@/core/format/date-values'
import { translateBase } from '@/core/i18n'
import { DateTimePanel } from './date-time-panel'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const day = (date: string) => new Date(`${date}T12:00`).toLocaleDateString('zh-CN', { dateStyle: 'full' })
const [next, today, clear] = (['nextMonth', 'today', 'clear'] as const).map((key) => translateBase(`dtpicker.${key}`))

test.each<[string, PickerMode, string, (string | undefined)[], string, boolean]>([
  ['a date has no time', 'date', '2024-03-05T14:07', [day('2024-03-07')], '2024-03-07T00:00', true],
  ['a day keeps the exact minute', 'datetime', '2024-03-05T14:07', [day('2024-03-07')], '2024-03-07T14:07', false],
  ['the 31st skips no month', 'date', '2024-01-31', [next, day('2024-02-10')], '2024-02-10T00:00', true],
  ['a minute alone means today at nine', 'datetime', '', ['30'], '2025-06-18T09:30', false],
  ['today keeps the time', 'datetime', '2024-03-05T14:07', [today], '2025-06-18T14:07', false],
  ['clearing empties', 'datetime', '2024-03-05T14:07', [clear], '', true],
])('%s', (_, mode, value, presses, reported, closes) => {
  vi.useFakeTimers({ now: new Date(2025, 5, 18, 23, 50), toFake: ['Date'] })
  const [onChange, onDone] = [vi.fn(), vi.fn()]
  render(<DateTimePanel allowClear {...{ mode, value, onChange, onDone }} />)
  for (const name of presses) {
    fireEvent.click(screen.queryByRole('option', { name }) ?? screen.getByRole('button', { name }))
  }
  expect(onChange.mock.calls).toEqual([[reported]])
  expect(onDone).toHaveBeenCalledTimes(closes ? 1 : 0)
})
