// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { tables } from '@/catalogues/tables'
import {
  type BaseKey,
  baseTranslate,
  brandText,
  fillPlaceholders,
  translate,
  translateIn,
  translateOr,
  useLocale,
} from '.'
import { rewriteZhTerms } from './brand-layer'

test.each([
  ['any', '▶ 发起 Roravad', '▶ 发起珂谈'],
  ['any', 'Roravad 要从聊天发起。再点 Roravad，把智能体拉进来', '珂谈要从聊天发起。再点珂谈，把数字员工拉进来'],
  ['any', '▶ 召集 3 位人类', '▶ 珂谈 3 位真人'],
  ['any', '计算机上的工作区', '电脑上的工作区'],
  ['workspace.dangerTitle', '删除工作区', '删除企业'],
])("base Chinese takes the product's words: %s, %s", (key, stored, shown) => {
  expect(rewriteZhTerms(key, stored)).toBe(shown)
})

test('no Chinese text shows the old terms, or blanks between 珂谈 and Chinese', () => {
  const { base, product } = tables['zh-CN']
  const shown = [...Object.keys(base).map((key) => baseTranslate('zh-CN', key as BaseKey)), ...Object.values(product)]
  expect(shown.filter((text) => /智能体|Roravad|\p{Script=Han} 珂谈|珂谈 \p{Script=Han}/u.test(text))).toEqual([])
})

test('a brand row wins in its own language only, and may be empty', () => {
  expect(baseTranslate('zh-CN', 'agent.newAgent')).toBe('新增数字员工')
  expect(baseTranslate('en', 'agent.newAgent')).toBe(tables.en.base['agent.newAgent'])
  expect(baseTranslate('en', 'auth.providerNote')).toBe('')
  expect(baseTranslate('en', 'kovra.brand.name')).toBe('Kovra')
})

test('placeholders without a value stay; values are never read as patterns', () => {
  expect(fillPlaceholders('{used}/{max} {a} {b}', { used: 0, a: '$& {b}', b: null })).toBe('0/{max} $& {b} null')
  expect(brandText('en', 'kovra.auth.codeSentTo', { email: null })).toContain('{email}')
})

test('the layers are apart, for the types and at run time', () => {
  // @ts-expect-error a base key in the product layer
  expect(translateIn('en', 'convo.title')).toBe('convo.title')
  // @ts-expect-error a placeholder without its value
  expect(baseTranslate('en', 'invite.useCount', { used: 3 })).toBe('3/{max} used')
  expect(translateOr(translate, 'wi.status.new_on_the_server', 'new')).toBe('new')
})

test('a chosen language is kept on the device and marks the page', async () => {
  await useLocale.getState().setLocale('en')
  expect([document.documentElement.lang, localStorage.getItem('mirvox.locale'), translate('nav.dashboard')]).toEqual([
    'en',
    'en',
    'Home',
  ])
})
