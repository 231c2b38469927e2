import { expect } from 'vitest'
import { journey } from './journey'
import { MOST_SCRIPT_KB, scriptsUntilChat, totalOf } from './weight'

journey(`a person can chat after at most ${MOST_SCRIPT_KB} kB of scripts`, async ({ product }) => {
  const scripts = await scriptsUntilChat(product)
  const heaviestFirst = [...scripts].sort(([, a], [, b]) => b - a).map(([name, size]) => `${size} kB ${name}`)
  expect(totalOf(scripts), heaviestFirst.join('\n')).toBeLessThanOrEqual(MOST_SCRIPT_KB)
})
