import { collapseSpaces, lookUp } from '../values'

export const DISPLAY_NAME_MAX_GRAPHEMES = 40
export const DISPLAY_NAME_MAX_UNITS = 400

/** Control, invisible and direction characters. The zero-width joiner is allowed: emoji are built with it. */
const DISPLAY_NAME_FORBIDDEN = /[\p{Cc}\u200B\u200C\u200E\u200F\u2028-\u202E\u2060\u2066-\u2069\uFEFF]/u

const DISPLAY_NAME_ERROR_KEYS = {
  empty: 'user.nameErrEmpty',
  too_long: 'user.nameErrTooLong',
  invalid_characters: 'user.nameErrInvalid',
} as const

const DISPLAY_NAME_SERVER_ERROR_KEYS = {
  kovra_display_name_empty: 'user.nameErrEmpty',
  kovra_display_name_too_long: 'user.nameErrTooLong',
  kovra_display_name_invalid: 'user.nameErrInvalid',
} as const

type DisplayNameRefusal = keyof typeof DISPLAY_NAME_ERROR_KEYS
type DisplayNameCheck = { ok: true; name: string; initial: string } | { ok: false; reason: DisplayNameRefusal }

/** None of these joins a neighbour, and the first segmenter of a page takes 15 ms to make. */
const ONLY_SINGLE_CHARACTERS = /^[ -~\u4e00-\u9fff]*$/

function graphemes(text: string): string[] {
  if (!Intl.Segmenter || ONLY_SINGLE_CHARACTERS.test(text)) return [...text]
  return Array.from(new Intl.Segmenter('und').segment(text), ({ segment }) => segment)
}

/** One character, also where upper case makes two of one: "ß" gives "SS". */
export const initialOf = (name: string) => graphemes(name.trim().toUpperCase())[0] ?? ''

export function validateDisplayName(value: unknown): DisplayNameCheck {
  if (typeof value !== 'string') return { ok: false, reason: 'invalid_characters' }
  if (value.length > DISPLAY_NAME_MAX_UNITS) return { ok: false, reason: 'too_long' }
  if (DISPLAY_NAME_FORBIDDEN.test(value)) return { ok: false, reason: 'invalid_characters' }

  const name = collapseSpaces(value)
  const characters = graphemes(name)
  if (!name) return { ok: false, reason: 'empty' }
  if (characters.length > DISPLAY_NAME_MAX_GRAPHEMES) return { ok: false, reason: 'too_long' }
  return { ok: true, name, initial: initialOf(name) }
}

/** What the editor says of a name while it is typed. An empty field is no problem yet. */
export function displayNameDraft(text: string, currentName: string) {
  const check = validateDisplayName(text)
  const name = collapseSpaces(text)
  const problem = check.ok || check.reason === 'empty' ? null : check.reason
  return { name, canSave: check.ok && name !== currentName, problem, used: graphemes(name).length }
}

/** A new account is named after its address until its owner chooses a name. */
export function nameLooksLikeEmail(name: string, email: string): boolean {
  const at = email.indexOf('@')
  return at > 0 && email.slice(0, at).toLowerCase() === name.toLowerCase()
}

export const displayNameErrorKey = (reason: DisplayNameRefusal | null | undefined) =>
  reason ? DISPLAY_NAME_ERROR_KEYS[reason] : null

export const displayNameServerErrorKey = (code: unknown) =>
  lookUp(DISPLAY_NAME_SERVER_ERROR_KEYS, code) ?? 'user.nameErrFailed'
