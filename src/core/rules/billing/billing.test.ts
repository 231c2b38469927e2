import { expect, test } from 'vitest'
import { addDays, beijingDateOf, beijingMidnight, billingPeriodOf, formatBeijingDateTime, isDay } from './beijing-days'
import { creditsToUnits, sumCredits, unitsToCredits } from './credits'

test.each([
  ['0', 0n],
  ['12.5', 125_000_000n],
  ['100', 1_000_000_000n],
  ['-0.0000001', -1n],
  ['-3.25', -32_500_000n],
  ['90071992547409930.0000001', 900_719_925_474_099_300_000_001n],
])('%s credits are %d units, and back', (text, units) => {
  expect(creditsToUnits(text)).toBe(units)
  expect(unitsToCredits(units)).toBe(text)
})

test('credits add up exactly', () => expect(sumCredits(['0.1', '0.2', null, '-0.05'])).toBe('0.25'))

test('a Beijing day begins at 16:00 UTC', () => {
  expect(['2026-02-28T15:59:59Z', '2026-02-28T16:00:00Z', 'soon'].map(beijingDateOf)).toEqual([
    '2026-02-28',
    '2026-03-01',
    '',
  ])
  expect(beijingMidnight('2026-03-01')).toBe('2026-02-28T16:00:00.000Z')
  expect(['2026-02-28T23:30:00Z', '', null].map(formatBeijingDateTime)).toEqual(['2026/03/01 07:30', '—', '—'])
  expect(addDays('2028-03-01', -1)).toBe('2028-02-29')
  expect(['2028-02-29', '2026-02-29', '2026-2-1', '', 5].filter(isDay)).toEqual(['2028-02-29'])
})

test.each([
  ['2026-03-15', 15, '2026-03-15', '2026-04-15'],
  ['2026-01-14', 15, '2025-12-15', '2026-01-15'],
  ['2026-02-27', 31, '2026-01-31', '2026-02-28'],
  ['2026-02-28', 31, '2026-02-28', '2026-03-31'],
  ['2026-12-31', 1, '2026-12-01', '2027-01-01'],
])('%s, billed on day %d, lies in the period from %s to %s', (day, billingDay, start, end) =>
  expect(billingPeriodOf(day, billingDay)).toEqual({ start, end }),
)
