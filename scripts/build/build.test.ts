import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { splitModule } from './split-exports'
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

test('a split module does what the whole one did, and what is inert stands alone', async () => {
  const split = splitModule(
    `export const early = () => late
    const log = []
    log.push('first')
    export const late = log.join()
    export const copy = [...log]
    let count = 0
    export const up = () => ++count
    export const read = () => count
    export const TABLE = { even: (n) => !n || odd(n - 1) }
    export const odd = (n) => n > 0 && TABLE.even(n - 1)
    export const alone = 'alone'`,
    (index) => `./${index}.mjs`,
  )
  const folder = mkdtempSync(join(tmpdir(), 'split-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  for (const [name, code] of Object.entries({ ...split?.parts, facade: split?.facade }))
    writeFileSync(join(folder, `${name}.mjs`), String(code))

  const { early, copy, up, read, odd } = await import(join(folder, 'facade.mjs'))
  expect([early(), copy, up(), read(), odd(3)]).toEqual(['first', ['first'], 1, 1, true])
  expect(split?.parts.at(-1)).toBe("const alone = 'alone';\nexport { alone }")
})
