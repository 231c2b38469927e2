import type { Plugin } from 'vite'
import type { Locale } from '../src/catalogues/keys'
import { tables } from '../src/catalogues/tables'

/** The texts are written with both languages side by side, and shipped one language a file. */
export function catalogues(): Plugin {
  const prefix = 'virtual:catalogue/'
  return {
    name: 'catalogues',
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : null),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return null
      const texts = JSON.stringify(tables[id.slice(prefix.length + 1) as Locale])
      return `export default JSON.parse(${JSON.stringify(texts)})`
    },
  }
}
