// Types only: importing this file puts no text into a bundle.
import type { BaseCatalog } from './base'
import type { BrandOverrides } from './brand'
import type { ExtendedCatalog } from './product'

export type Locale = 'en' | 'zh-CN'
export type TextTable = Record<string, string>

/** Texts of one language, as the build ships them. */
export interface LocaleTables {
  base: TextTable
  product: TextTable
  brand: TextTable
}

type Placeholders<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | Placeholders<Rest> : never
type Value = string | number | boolean | null
export type Vars = Record<string, Value | undefined>
type VarsFor<Name extends string> = [Name] extends [never] ? [vars?: Vars] : [vars: Record<Name, Value> & Vars]
type Arguments<Rows extends Record<string, readonly unknown[]>> = {
  [Key in keyof Rows]: VarsFor<Placeholders<Rows[Key][0 | 1]>>
}

/** For each key, what a lookup takes after it: the values of all its placeholders. */
export type ProductArguments = Arguments<typeof ExtendedCatalog>
export type BrandArguments = Arguments<typeof BrandOverrides>
export type BaseArguments = Arguments<typeof BaseCatalog & Omit<typeof BrandOverrides, keyof typeof BaseCatalog>>

export type ProductKey = keyof ProductArguments
export type BrandKey = keyof BrandArguments
export type BaseKey = keyof BaseArguments
