import type { Locale, LocaleTables } from '@/catalogues/keys'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'

const LOCALE_KEY = 'mirvox.locale'
const DEFAULT_LOCALE: Locale = 'zh-CN'

export const LocaleOptions: readonly { code: Locale; label: string; english: string }[] = [
  { code: 'en', label: 'English', english: 'English' },
  { code: 'zh-CN', label: '简体中文', english: 'Chinese (Simplified)' },
]

const noTexts = (): LocaleTables => ({ base: {}, product: {}, brand: {} })
export const loadedTables: Record<Locale, LocaleTables> = { en: noTexts(), 'zh-CN': noTexts() }

function addTexts(texts: Partial<Record<Locale, LocaleTables>>): void {
  for (const { code } of LocaleOptions) {
    for (const layer of ['base', 'product', 'brand'] as const)
      Object.assign(loadedTables[code][layer], texts[code]?.[layer])
  }
}
// The build begins each lazy chunk with a call of it (`scripts/build/texts.ts`).
Object.assign(globalThis, { addTexts })

const started = new Set<Locale>()

/** The texts of the first load, which come one language at a time. A screen that is fixed to the other one loads it first. */
export async function loadCatalogue(locale: Locale): Promise<void> {
  const texts = await (locale === 'en' ? import('virtual:texts/first/en') : import('virtual:texts/first/zh-CN'))
  addTexts({ [locale]: texts.default })
  started.add(locale)
}

const wholeTables: Partial<Record<Locale, 'coming' | 'here'>> = {}

/**
 * What to show for a key without a text. It may be one that no code spells out, such as a key that the server sent: then
 * nothing is shown while all texts are fetched. `lastResort` is for a key that the catalogue itself lacks.
 */
export function missingText(locale: Locale, lastResort: string): string {
  if (!import.meta.env.PROD || wholeTables[locale] === 'here') return lastResort
  if (!wholeTables[locale]) {
    wholeTables[locale] = 'coming'
    loadWholeTable(locale).catch(() => delete wholeTables[locale])
  }
  return ''
}

async function loadWholeTable(locale: Locale) {
  const texts = await (locale === 'en' ? import('virtual:texts/all/en') : import('virtual:texts/all/zh-CN'))
  addTexts({ [locale]: texts.default })
  wholeTables[locale] = 'here'
  useLocale.setState(({ lateTexts }) => ({ lateTexts: lateTexts + 1 }))
}

function startLocale(): Locale {
  if (typeof window === 'undefined') return 'en'
  const stored = readStored(LOCALE_KEY)
  const locale = LocaleOptions.find(({ code }) => code === stored)?.code ?? DEFAULT_LOCALE
  document.documentElement.lang = locale
  return locale
}

let lastChosen: Locale | undefined

interface LocaleState {
  locale: Locale
  /** Counts up when texts arrive after the code that shows them. */
  lateTexts: number
  setLocale(locale: Locale): Promise<void>
}

export const useLocale = createStore<LocaleState>((set) => ({
  locale: startLocale(),
  lateTexts: 0,
  // The texts come first, so that the whole page changes at once and never shows keys.
  async setLocale(locale) {
    lastChosen = locale
    if (!started.has(locale)) await loadCatalogue(locale)
    if (lastChosen !== locale) return
    writeStored(LOCALE_KEY, locale)
    document.documentElement.lang = locale
    set({ locale })
  },
}))

export const useLocaleCode = () => useLocale((state) => state.locale)
export const getLocale = () => useLocale.getState().locale
