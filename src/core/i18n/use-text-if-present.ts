import type { ProductArguments } from '@/catalogues/keys'
import { type ProductKey, useTranslate } from '.'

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
