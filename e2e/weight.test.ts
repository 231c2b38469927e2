import { expect } from 'vitest'
import { journey } from './journey'
import { loadedUntilChat, MOST_KB, MOST_SCRIPT_KB, scriptsOf, totalOf } from './weight'

journey(
  `a person can chat after at most ${MOST_KB} kB, of which ${MOST_SCRIPT_KB} are scripts`,
  async ({ product }) => {
    const files = await loadedUntilChat(product)
    const heaviestFirst = [...files].sort(([, a], [, b]) => b - a).map(([name, size]) => `${size} kB ${name}`)
    expect(totalOf(files), heaviestFirst.join('\n')).toBeLessThanOrEqual(MOST_KB)
    expect(totalOf(scriptsOf(files)), heaviestFirst.join('\n')).toBeLessThanOrEqual(MOST_SCRIPT_KB)
  },
)
