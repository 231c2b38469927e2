// The texts are written in one catalogue, and shipped with the code that names them:
// - those of the first load as one file a language, `virtual:texts/first/<locale>`;
// - those of any other chunk inside it, in both languages, so that they are there before it draws and whatever is chosen;
// - all of them once more as `virtual:texts/all/<locale>`, fetched only for a key that no code spells out.
import { type Plugin, type Rolldown, runnerImport } from 'vite'
import type { Locale, LocaleTables } from '../../src/catalogues/keys'

const VIRTUAL = /^\0?virtual:texts\/(first|all)\/(.+)$/
// The chunk that defines `addTexts` can't begin by calling it, whichever page it is built for.
const TEXT_STORE = /\/core\/i18n\/locale\.ts/
const FIRST_TEXTS = 'TEXTS_OF_THE_FIRST_LOAD'

/**
 * The keys that some code may look up: each that one of its strings begins. So `wi.status.${status}` takes all statuses,
 * and a table of rules takes the keys that it hands out. `${family}.title` is tried with every word that the code quotes.
 */
export function keysNamedIn(code: string, keys: readonly string[]): string[] {
  const found = (pattern: RegExp) => [...new Set(code.match(pattern))]
  const words = found(/(?<=['"`])\w+(?=['"`])/g)
  const beginnings = new Set([
    ...found(/(?<=['"`])\w+\.[\w.-]*/g),
    ...found(/(?<=`\$\{[^}]+\})\.[\w.-]*/g).flatMap((rest) => words.map((word) => word + rest)),
  ])
  const isBegun = (key: string) => [...key].some((_, at) => beginnings.has(key.slice(0, at + 1)))
  const families = new Set([...beginnings].map((each) => each.split('.')[0]))
  return keys.filter((key) => families.has(key.slice(0, key.indexOf('.'))) && isBegun(key))
}

function only(keys: readonly string[], { base, product, brand }: LocaleTables): LocaleTables {
  const pick = (table: LocaleTables['base']) =>
    Object.fromEntries(keys.flatMap((key) => (table[key] === undefined ? [] : [[key, table[key]]])))
  return { base: pick(base), product: pick(product), brand: pick(brand) }
}

const asCode = (value: unknown) => `JSON.parse(${JSON.stringify(JSON.stringify(value))})`
const readCatalogue = () => runnerImport<typeof import('../../src/catalogues/tables')>('./src/catalogues/tables.ts')

export function texts(firstLoadRoots: RegExp[]): Plugin {
  let isBuild = false
  let tables: Record<Locale, LocaleTables>
  let allKeys: string[]
  let firstKeys: Set<string> | undefined

  const isFirst = ({ moduleIds }: Rolldown.RenderedChunk) =>
    moduleIds.some((id) => [...firstLoadRoots, TEXT_STORE].some((root) => root.test(id)))
  function keysOf({ modules }: Rolldown.RenderedChunk) {
    const own = Object.entries(modules).filter(([id]) => !/^\0|\/node_modules\//.test(id))
    return keysNamedIn(own.map(([, { code }]) => code).join('\n'), allKeys)
  }

  return {
    name: 'texts',
    configResolved({ command }) {
      isBuild = command === 'build'
    },
    async buildStart() {
      if (!isBuild) return
      tables = (await readCatalogue()).module.tables
      const layers = Object.values(tables).flatMap((layers) => Object.values(layers))
      allKeys = [...new Set(layers.flatMap((layer) => Object.keys(layer)))]
      firstKeys = undefined
    },
    resolveId: { filter: { id: VIRTUAL }, handler: (id) => `\0${id}` },
    load: {
      filter: { id: VIRTUAL },
      async handler(id) {
        const [, extent, locale] = id.match(VIRTUAL) as [string, string, Locale]
        if (isBuild) return `export default ${extent === 'first' ? FIRST_TEXTS : asCode(tables[locale])}`
        // Development and tests have no chunks: there the first texts are all texts.
        const { module, dependencies } = await readCatalogue()
        for (const file of dependencies) this.addWatchFile(file)
        return `export default ${asCode(module.tables[locale])}`
      },
    },
    renderChunk(code, chunk, _, { chunks }) {
      firstKeys ??= new Set(Object.values(chunks).filter(isFirst).flatMap(keysOf))
      const first = [...firstKeys].sort()
      const locale = chunk.facadeModuleId?.match(VIRTUAL)?.[2] as Locale | undefined
      if (locale) return { code: code.replace(FIRST_TEXTS, () => asCode(only(first, tables[locale]))), map: null }
      const keys = keysOf(chunk).filter((key) => !firstKeys?.has(key))
      if (!keys.length) return null
      const own = { en: only(keys, tables.en), 'zh-CN': only(keys, tables['zh-CN']) }
      return { code: `addTexts(${asCode(own)});\n${code}`, map: null }
    },
  }
}
