import { expect, test } from 'vitest'
import type { Participant } from '@/core/chat/participant'
import { translateBase, useLocale } from '@/core/i18n'
import { extraMembers, type ShownThread } from './shown-threads'

test.each([
  ['en', '甲, 乙 & 3 more'],
  ['zh-CN', '甲、乙 等 5 人'],
] as const)('five people in a private thread, in %s', (locale, text) => {
  useLocale.setState({ locale })
  const people = [...'甲乙丙丁戊'].map((name) => ({ name }) as Participant)
  const extra = extraMembers({ people } as ShownThread)
  expect(extra && translateBase('whispers.andNMore', extra)).toBe(text)
})
