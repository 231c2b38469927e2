import type { Locale, LocaleTables } from '@/catalogues/keys'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'

const LOCALE_KEY = 'mirvox.locale'
export const DEFAULT_LOCALE: Locale = 'zh-CN'

export const LocaleOptions: readonly { code: Locale; label: string; english: string }[] = [
  { code: 'en', label: 'English', english: 'English' },
  { code: 'zh-CN', label: '简体中文', english: 'Chinese (Simplified)' },
]

export const loadedTables: Partial<Record<Locale, LocaleTables>> = {}

/** Only the chosen language loads at start. A screen that is fixed to the other one loads it first. */
export async function loadCatalogue(locale: Locale): Promise<void> {
  loadedTables[locale] ??= (
    await (locale === 'en' ? import('virtual:catalogue/en') : import('virtual:catalogue/zh-CN'))
  ).default
}

function startLocale(): Locale {
  if (typeof window === 'undefined') return 'en'
  const stored = readStored(LOCALE_KEY)
  const locale = LocaleOptions.find(({ code }) => code === stored)?.code ?? DEFAULT_LOCALE
  document.documentElement.lang = locale
  return locale
}

let lastChosen: Locale | undefined

export const useLocale = createStore<{ locale: Locale; setLocale(locale: Locale): Promise<void> }>((set) => ({
  locale: startLocale(),
  // The texts come first, so that the whole page changes at once and never shows keys.
  async setLocale(locale) {
    lastChosen = locale
    if (!loadedTables[locale]) await loadCatalogue(locale)
    if (lastChosen !== locale) return
    writeStored(LOCALE_KEY, locale)
    document.documentElement.lang = locale
    set({ locale })
  },
}))

export const useLocaleCode = () => useLocale((state) => state.locale)
export const getLocale = () => useLocale.getState().locale
