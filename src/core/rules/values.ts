// Reading values that come from outside and may be anything.

export type UnknownRecord = Record<string, unknown>

export const isRecord = (value: unknown): value is UnknownRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value)

export const isOneOf = <Member>(members: readonly Member[], value: unknown): value is Member =>
  members.some((member) => member === value)

/** The value when it is one of the members, else the fallback. */
export const oneOf = <Member, const Fallback>(members: readonly Member[], value: unknown, fallback: Fallback) =>
  isOneOf(members, value) ? value : fallback

/** The table's own entry: a code such as "constructor" must not find what every object inherits. */
export function lookUp<Value>(table: Readonly<Record<string, Value>>, code: unknown): Value | undefined {
  return typeof code === 'string' && Object.hasOwn(table, code) ? table[code] : undefined
}

export const nonEmptyText = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null)

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

export function parseJsonRecord(text: string | null | undefined): UnknownRecord | null {
  try {
    const value: unknown = JSON.parse(text ?? '')
    return isRecord(value) ? value : null
  } catch {
    return null
  }
}

export const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
