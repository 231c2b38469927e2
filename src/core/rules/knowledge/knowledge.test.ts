import { expect, test } from 'vitest'
import type { DiffLine } from '../../api/knowledge/knowledge'
import { assetQueryKey, buildAssetQuery, dayStartIso, EMPTY_ASSET_FILTERS } from './assets'
import { diffWithoutFrontMatter, stripFrontMatter } from './front-matter'
import { knowledgeEditPatch } from './knowledge'

const OPS = { ' ': 'same', '+': 'add', '-': 'del' } as const
const diff = (...lines: `${keyof typeof OPS}${string}`[]) =>
  lines.map((line): DiffLine => ({ op: OPS[line[0] as keyof typeof OPS], text: line.slice(1) }))

test.each([
  ['a change inside it', diff(' ---', '-v: 1', '+v: 2', ' ---', ' ', ' Text'), diff(' Text')],
  ['one that only the new text has', diff('+---', '+v: 1', '+---', '-Old', '+New'), diff('-Old', '+New')],
  ['a rule that is never closed', diff(' ---', '+Text'), diff(' ---', '+Text')],
])('front matter in a diff: %s', (_, sent, shown) => expect(diffWithoutFrontMatter(sent)).toEqual(shown))

test('front matter goes with Windows line ends too', () =>
  expect(stripFrontMatter('---\r\na: 1\r\n---\r\n\r\nText\r\n---')).toBe('Text\n---'))

test('an edit sends neither blanks nor what is unchanged', () => {
  const item = { title: 'Prices', content: 'Old' }
  expect(knowledgeEditPatch(item, { title: ' Prices ', content: ' \n' })).toEqual({})
  expect(knowledgeEditPatch(item, { title: ' Fees ', content: 'New\n' })).toEqual({ title: 'Fees', content: 'New\n' })
})

test('a range of days includes its last, and a filter that a list ignores does not load it again', () => {
  const filters = { ...EMPTY_ASSET_FILTERS, toDay: '2025-01-31', scopeType: 'project', includeCancelled: true } as const
  expect(buildAssetQuery('deliverables', filters)).toEqual({
    limit: 30,
    to: new Date(2025, 1, 1).toISOString(),
    include: 'files',
  })
  expect(assetQueryKey('skills', filters)).toBe(assetQueryKey('skills', EMPTY_ASSET_FILTERS))
  expect(dayStartIso('2025-02-31')).toBeNull()
})
