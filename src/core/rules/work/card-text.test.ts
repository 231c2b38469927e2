import { expect, test, vi } from 'vitest'
import { cardTextTokens, mentionQueryAt } from './card-text'

const people = [
  { id: 'z1', name: 'Zhang' },
  { id: 'z2', name: 'Zhang San' },
  { id: 'gone', name: 'Lu', departedAt: '2026-01-01' },
]

test.each([
  ['see doc_ab12 and board-x-9', 'see <document doc_ab12> and <board board-x-9>'],
  ['doc_ab12_x board-x- xcard-1', 'doc_ab12_x board-x- xcard-1'],
  ['ce-2024-05 ce-x_y', '<calendar ce-2024-05> <calendar ce-x>_y'],
  ['@zhang san hi, @Zhang Sanx', '<mention z2> hi, <mention z1> Sanx'],
  ['mail@example (@Bob) @gone @@z1', 'mail@example (<unknown bob>) <unknown gone> @@z1'],
])('%s', (text, expected) => {
  const shown = cardTextTokens(text, people).map((token) =>
    token.kind === 'text' ? token.value : `<${'known' in token && !token.known ? 'unknown' : token.kind} ${token.id}>`,
  )
  expect(shown.join('')).toBe(expected)
})

test('thousands of "@" look through the colleagues once', () => {
  const name = vi.fn(() => 'Zhang')
  const person = Object.defineProperty({ id: 'z1', name: '' }, 'name', { get: name })
  expect(cardTextTokens('@ '.repeat(4000), [person])).toHaveLength(1)
  expect(name).toHaveBeenCalledOnce()
})

test.each([
  ['@', ''],
  ['a (@ab', 'ab'],
  ['麻烦@ab', undefined],
  ['请 @王芳跟进合同', undefined],
  ['mail@ab', undefined],
  ['@ab ', undefined],
])('the query at the end of "%s"', (text, query) => {
  expect(mentionQueryAt(text, text.length)?.query).toBe(query)
})
