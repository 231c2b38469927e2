import type { CSSProperties } from 'react'

/** Computed values for a style sheet: `cssVars({ s: '40px' })` sets `--s`. */
export function cssVars(values: Record<string, string | number | undefined>): CSSProperties {
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [`--${name}`, value]))
}
