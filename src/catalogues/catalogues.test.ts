import { expect, test } from 'vitest'
import { tables } from './tables'

const rows = (['base', 'product'] as const).flatMap((layer) =>
  Object.entries(tables.en[layer]).map(([key, en]) => ({
    name: `${layer} ${key}`,
    en,
    zh: tables['zh-CN'][layer][key] ?? '',
  })),
)
const namesWhere = (isWrong: (row: (typeof rows)[number]) => boolean) => rows.filter(isWrong).map(({ name }) => name)

// Chinese has no plural endings. Where `{s}` doesn't end a word, it is seconds.
const PLURAL_ENDING = /(?<=[a-z])\{(s|plural)\}/g
const placeholders = (text: string) => [...new Set(text.match(/\{\w+\}/g))].sort().join()

test.each(['base', 'product'] as const)('each family of %s is in the table, and no key stands in two', (layer) => {
  const families = import.meta.glob<object>('./{base,product}/*.ts', { eager: true, import: 'default' })
  const keys = Object.entries(families).flatMap(([file, rows]) =>
    file.includes(`/${layer}/`) ? Object.keys(rows) : [],
  )
  expect(keys.sort()).toEqual(Object.keys(tables.en[layer]).sort())
})

test('every text is written, in both languages', () => {
  expect(namesWhere(({ en, zh }) => [en, zh].some((text) => !text.trim() || text.includes('??')))).toEqual([])
})

test('both languages fill the same placeholders', () => {
  expect(namesWhere(({ en, zh }) => placeholders(en.replace(PLURAL_ENDING, '')) !== placeholders(zh))).toEqual([])
})
