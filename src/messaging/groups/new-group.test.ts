import { expect, test } from 'vitest'
import { translateBase } from '@/core/i18n'
import { defaultGroupTitle } from './new-group'

test.each([
  ['', ''],
  ['A', 'A'],
  ['AB', 'A & B'],
  ['ABC', 'A, B & C'],
  ['ABCD', 'A, B & 2 more'],
])('a group of "%s" is called "%s"', (names, title) => expect(defaultGroupTitle([...names], translateBase)).toBe(title))
