// Read by the build and by tests. The client gets each text with the code that names it (`scripts/build/texts.ts`).
import { BaseCatalog } from './base'
import { BrandOverrides } from './brand'
import type { Locale, LocaleTables, TextTable } from './keys'
import { ExtendedCatalog } from './product'

type Rows = Record<string, readonly [en: string | null, zh: string | null]>

function column(rows: Rows, locale: Locale): TextTable {
  const texts = Object.entries(rows).map(([key, [en, zh]]) => [key, locale === 'en' ? en : zh])
  return Object.fromEntries(texts.filter(([, text]) => text !== null))
}

const BaseCatalogEn = column(BaseCatalog, 'en')
const BaseCatalogZhCN = column(BaseCatalog, 'zh-CN')
const ExtendedCatalogEn = column(ExtendedCatalog, 'en')
const ExtendedCatalogZhCN = column(ExtendedCatalog, 'zh-CN')

export const tables: Record<Locale, LocaleTables> = {
  en: { base: BaseCatalogEn, product: ExtendedCatalogEn, brand: column(BrandOverrides, 'en') },
  'zh-CN': { base: BaseCatalogZhCN, product: ExtendedCatalogZhCN, brand: column(BrandOverrides, 'zh-CN') },
}
