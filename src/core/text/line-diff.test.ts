import { expect, test } from 'vitest'
import type { DiffLine } from '../api/knowledge/knowledge'
import { foldDiffContext, lineDiff, versionLineDiff } from './line-diff'

const MARKS = { same: '=', del: '-', add: '+' }
const written = ({ op, text }: DiffLine) => MARKS[op] + text
const lines = (letters: string) => [...letters].join('\n')

test.each([
  ['abc', 'acd', '=a -b =c +d'],
  ['ab', 'ba', '-a =b +a'],
  ['xaby', 'xcdy', '=x -a -b +c +d =y'],
  ['aa', 'aaa', '=a =a +a'],
  ['', 'a', '- +a'],
])('from "%s" to "%s" is %s', (before, after, expected) => {
  expect(lineDiff(lines(before), lines(after)).map(written).join(' ')).toBe(expected)
})

test('a carriage return is a change in a file, and none in prose', () => {
  expect(lineDiff('a\r\nb', 'a\nb').map(written)).toEqual(['=a', '=b'])
  expect(versionLineDiff('a\r\nb', 'a\nb').map(written)).toEqual(['-a\r', '+a', '=b'])
})

test.each([
  [versionLineDiff, 499],
  [lineDiff, 2000],
])('%o aligns a changed middle of %i lines, and beyond that keeps only the common ends', (diff, limit) => {
  function keptLines(middle: number) {
    const text = (edge: string) => ['head', edge, ...Array(middle - 2).keys(), edge, 'tail'].join('\n')
    return diff(text('old'), text('new')).filter(({ op }) => op === 'same').length
  }
  expect([keptLines(limit), keptLines(limit + 1)]).toEqual([limit, 2])
})

test.each([
  ['abcdefghij', 'abcdeghij', '…3 =d =e -f =g =h …2'],
  ['abcde', 'bcde', '-a =b =c …2'],
  ['abc', 'abc', ''],
])('from "%s" to "%s" folds to "%s"', (before, after, expected) => {
  const rows = foldDiffContext(lineDiff(lines(before), lines(after)))
  expect(rows.map((row) => (row.kind === 'fold' ? `…${row.count}` : written(row))).join(' ')).toBe(expected)
})
