import { expect, test } from 'vitest'
import { overNewest } from './collections'

test('a save keeps what a colleague changed, unless it was changed here too', () => {
  const opened = { name: 'Clay', limit: '800', start: 9, end: 10, editors: ['lin', 'he', 'gu'] }
  const typed = { ...opened, name: 'White clay', end: 12, editors: ['lin', 'he', 'chen'] }
  const newest = { name: 'Kaolin', limit: '80', start: 14, end: 15, editors: ['he', 'gu', 'shen'] }
  expect(overNewest(opened, typed, newest, ['start', 'end'])).toEqual({
    name: 'White clay',
    limit: '80',
    start: 9,
    end: 12,
    editors: ['he', 'shen', 'chen'],
  })
  expect(overNewest(opened, opened, newest, ['start', 'end'])).toEqual(newest)
})
