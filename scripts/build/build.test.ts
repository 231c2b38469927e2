import { expect, test } from 'vitest'
import { keysNamedIn } from './texts'

const KEYS = ['wi.title', 'wi.status.open', 'wi.status.done', 'ap.title', 'ap.hint']

// biome-ignore-start lint/suspicious/noTemplateCurlyInString: these strings are code
test.each([
  ['t("wi.title")', ['wi.title']],
  ['t(`wi.status.${status}`)', ['wi.status.open', 'wi.status.done']],
  ['const prefix = "wi.status"', ['wi.status.open', 'wi.status.done']],
  ['heading("ap"); t(`${family}.title`)', ['ap.title']],
  ['wi.title; open("wi")', []],
])('the texts that travel with %s', (code, keys) => {
  expect(keysNamedIn(code, KEYS)).toEqual(keys)
})
// biome-ignore-end lint/suspicious/noTemplateCurlyInString: see above
