import { expect, test } from 'vitest'
import { joinClassNames } from './class-names'

test.each([
  ['only what is truthy counts', ['kv-btn', false, ['kv-a', { 'kv-b': true, 'kv-c': false }]], 'kv-btn kv-a kv-b'],
  ['the later of a group wins', ['p-4 -mt-2 flex', 'p-1.5 mt-1 hidden'], 'p-1.5 mt-1 hidden'],
  ['all sides replace one', ['px-2 gap-x-3', 'p-0 gap-1'], 'p-0 gap-1'],
  ['one side refines all', ['p-4', 'px-0'], 'p-4 px-0'],
  ['a variant is a group apart', ['mt-3', 'first:mt-0'], 'mt-3 first:mt-0'],
  [
    'a shared beginning is no conflict',
    ['flex flex-1 flex-col', 'min-w-0 w-full'],
    'flex flex-1 flex-col min-w-0 w-full',
  ],
  ['nor is a longer prefix', ['justify-end', 'justify-items-start'], 'justify-end justify-items-start'],
])('%s', (_, names, joined) => expect(joinClassNames(...names)).toBe(joined))
