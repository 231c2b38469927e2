import { type Plugin, runnerImport } from 'vite'
import type { Locale } from '../src/catalogues/keys'

/** The texts are written with both languages side by side, and shipped one language a file. */
export function catalogues(): Plugin {
  const prefix = 'virtual:catalogue/'
  return {
    name: 'catalogues',
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : null),
    async load(id) {
      if (!id.startsWith(`\0${prefix}`)) return null
      const { module, dependencies } =
        await runnerImport<typeof import('../src/catalogues/tables')>('./src/catalogues/tables.ts')
      for (const file of dependencies) this.addWatchFile(file)
      const texts = JSON.stringify(module.tables[id.slice(prefix.length + 1) as Locale])
      return `export default JSON.parse(${JSON.stringify(texts)})`
    },
  }
}
