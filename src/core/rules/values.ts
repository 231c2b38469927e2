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

export const isString = (value: unknown): value is string => typeof value === 'string'
export const stringOrEmpty = (value: unknown) => (isString(value) ? value : '')
export const stringOrNull = (value: unknown) => (isString(value) ? value : null)
export const trimmedOrNull = (value: unknown) => stringOrEmpty(value).trim() || null
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim()
export const stringArray = (value: unknown) => listOf(value).filter(isString)
export const numberOrNull = (value: unknown) => (isFiniteNumber(value) ? value : null)
export const countOrZero = (value: unknown) => Math.max(0, Math.floor(numberOrNull(value) ?? 0))

/** Lets a reader look at fields without asking first whether there is an object. */
export const fieldsOf = (value: unknown): UnknownRecord => (isRecord(value) ? value : {})

/** The entries of a list that the reader accepts. */
export const readList = <Item>(value: unknown, read: (entry: unknown) => Item | null): Item[] =>
  listOf(value)
    .map((entry) => read(entry))
    .filter((item) => item !== null)

export function idRefOrNull(value: unknown): { id: string } | null {
  const id = nonEmptyText(fieldsOf(value).id)
  return id ? { id } : null
}

/** The message key of a code that has a text of its own. */
export const keyOfCode = <Prefix extends string, Code extends string>(
  prefix: Prefix,
  codes: readonly Code[],
  code: unknown,
) => (isOneOf(codes, code) ? (`${prefix}${code}` as const) : null)

/** Characters as the server counts them: an emoji is one, not two. */
export const codePointCount = (text: string) => [...text].length
