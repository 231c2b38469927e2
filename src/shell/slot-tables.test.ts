import { expect, test } from 'vitest'
import declarations from '@/core/slots.ts?raw'
import { featureSlots } from './slot-tables'
import shellSlots from './slots.ts?raw'

const namesIn = (source: string) => Array.from(source.matchAll(/^ {2}([A-Z]\w+):/gm), ([, name]) => name)

test('every slot is filled, or its stand-in would stay for good', () => {
  expect([...Object.keys(featureSlots), ...namesIn(shellSlots)].sort()).toEqual(namesIn(declarations).sort())
})
