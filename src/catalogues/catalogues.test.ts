import { expect, test } from 'vitest'
import listedKeys from './keys.txt?raw'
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

// Many keys are built from values of the server's, so the types alone wouldn't miss one that got lost.
test('the tables hold exactly the listed keys', () => {
  expect(rows.map(({ name }) => name).sort()).toEqual(listedKeys.trim().split('\n').sort())
})

test('every text is written, in both languages', () => {
  expect(namesWhere(({ en, zh }) => [en, zh].some((text) => !text.trim() || text.includes('??')))).toEqual([])
})

test('both languages fill the same placeholders', () => {
  expect(namesWhere(({ en, zh }) => placeholders(en.replace(PLURAL_ENDING, '')) !== placeholders(zh))).toEqual([])
})
