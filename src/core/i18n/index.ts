// Everything between a key and the text on screen. The two layers are separate name spaces: the types
// refuse a key of the other layer, and a call that leaves a placeholder without its value.
import { useCallback } from 'react'
import type {
  BaseArguments,
  BaseKey,
  BrandArguments,
  BrandKey,
  Locale,
  ProductArguments,
  ProductKey,
  Vars,
} from '@/catalogues/keys'
import { applyBrandLayer } from './brand-layer'
import { getLocale, loadedTables, missingText, useLocale } from './locale'

export { getLocale, LocaleOptions, loadCatalogue, useLocale, useLocaleCode } from './locale'
export type { BaseKey, BrandKey, Locale, ProductKey, Vars }

type Lookup<Arguments extends Record<keyof Arguments, unknown[]>> = <Key extends keyof Arguments>(
  key: Key,
  ...vars: Arguments[Key]
) => string
export type Translate = Lookup<ProductArguments>
export type BaseTranslate = Lookup<BaseArguments>
export type BrandText = Lookup<BrandArguments>

const PLACEHOLDER = /\{(\w+)\}/g

export function fillPlaceholders(text: string, vars?: Vars): string {
  if (!vars) return text
  return text.replace(PLACEHOLDER, (whole, name: string) => (vars[name] === undefined ? whole : String(vars[name])))
}

function productLayer(locale: Locale, key: string, vars?: Vars): string {
  return fillPlaceholders(
    loadedTables[locale].product[key] ?? missingText(locale, loadedTables.en.product[key] ?? key),
    vars,
  )
}

const baseTexts = new Map<string, string>()

function resolveBase(locale: Locale, key: string): string | undefined {
  const text = loadedTables[locale].base[key]
  return text === undefined ? loadedTables[locale].brand[key] : applyBrandLayer(locale, key, text)
}

function baseLayer(locale: Locale, key: string, vars?: Vars): string {
  const id = `${locale}|${key}`
  const text = baseTexts.get(id) ?? resolveBase(locale, key)
  if (text !== undefined) baseTexts.set(id, text)
  return fillPlaceholders(text ?? missingText(locale, resolveBase('en', key) ?? key), vars)
}

function brandLayer(locale: Locale, key: string, vars?: Vars): string {
  const text = loadedTables[locale].brand[key] ?? missingText(locale, loadedTables.en.brand[key] ?? key)
  return text.replace(PLACEHOLDER, (whole, name: string) => String(vars?.[name] ?? whole))
}

type InLocale<Arguments extends Record<keyof Arguments, unknown[]>> = <Key extends keyof Arguments>(
  locale: Locale,
  key: Key,
  ...vars: Arguments[Key]
) => string
export const translateIn = productLayer as InLocale<ProductArguments>
export const baseTranslate = baseLayer as InLocale<BaseArguments>
export const brandText = brandLayer as InLocale<BrandArguments>

/** For code outside screens: the language of this moment, without following a change. */
export const translate = ((key: string, vars?: Vars) => productLayer(getLocale(), key, vars)) as Translate
export const translateBase = ((key: string, vars?: Vars) => baseLayer(getLocale(), key, vars)) as BaseTranslate

/** For a text of a peer's that this family holds in Chinese. */
export function translateSaid(family: string, chinese: string): string {
  const rows = Object.entries(loadedTables['zh-CN'].product)
  const key = rows.find(([each, text]) => text === chinese && each.startsWith(family))?.[0]
  return key ? productLayer(getLocale(), key) : chinese
}

function useLayer(layer: typeof productLayer) {
  const state = useLocale()
  return useCallback((key: string, vars?: Vars) => layer(state.locale, key, vars), [layer, state])
}

export const useTranslate = () => useLayer(productLayer) as Translate
export const useBaseTranslate = () => useLayer(baseLayer) as BaseTranslate
export const useBrandText = () => useLayer(brandLayer) as BrandText

/** For a key built from a value of the server's, which the tables may not know. */
export function translateOr(
  lookup: Translate | BaseTranslate,
  key: string | null | undefined,
  fallback: string,
  vars?: Vars,
): string {
  const text = key && (lookup as (key: string, vars?: Vars) => string)(key, vars)
  return text && text !== key ? text : fallback
}

export function useTranslateOr() {
  const lookup = useBaseTranslate()
  return useCallback(
    (key: string | null | undefined, fallback: string, vars?: Vars) => translateOr(lookup, key, fallback, vars),
    [lookup],
  )
}

/** A text about a value that may be missing. */
export function useTextIfPresent<Key extends ProductKey>(
  value: unknown,
  fallback: string,
  key: Key,
  ...vars: ProductArguments[Key]
): string {
  const t = useTranslate()
  return value === null || value === undefined ? fallback : t(key, ...vars)
}
