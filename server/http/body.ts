import { isEmailAddress } from '@/core/rules/account/email-address'
import { isRecord } from '@/core/rules/values'
import { nestsDeeperThan } from '../store/depth'
import { invalid, refused } from './refusal'

const MAX_DEPTH = 64

function parseJson(text: string): unknown {
  try {
    return text.trim() ? JSON.parse(text) : {}
  } catch {
    throw invalid('The request is not a JSON object')
  }
}

/** Reads the fields of a request's JSON, and refuses the request when one isn't what it should be. */
export class Body {
  readonly fields: Record<string, unknown>

  constructor(value: unknown) {
    if (!isRecord(value)) throw invalid('Expected a JSON object')
    this.fields = value
  }

  static parse(text: string): Body {
    const value = parseJson(text)
    if (nestsDeeperThan(MAX_DEPTH, value)) throw invalid(`The request is nested more than ${MAX_DEPTH} deep`)
    return new Body(value)
  }

  has(name: string): boolean {
    return this.fields[name] !== undefined && this.fields[name] !== null
  }

  /** As it was sent, blanks included; empty when it is missing. */
  rawText(name: string, maxLength = 2000): string {
    const value = this.fields[name] ?? ''
    if (typeof value !== 'string') throw invalid(`${name} must be a text`)
    if (value.length > maxLength) throw refused('text_too_long', [maxLength])
    return value
  }

  optionalText(name: string, maxLength?: number): string | null {
    return this.rawText(name, maxLength).trim() || null
  }

  text(name: string, maxLength?: number): string {
    const value = this.optionalText(name, maxLength)
    if (value === null) throw refused('text_missing', [name])
    return value
  }

  email(name: string): string {
    const email = this.text(name).toLowerCase()
    if (!isEmailAddress(email)) throw refused('invalid_email')
    return email
  }

  texts(name: string, maxLength?: number): string[] {
    return this.list(name).map((value) => new Body({ [name]: value }).text(name, maxLength))
  }

  oneOf<const Choice>(name: string, choices: readonly Choice[]): Choice {
    const choice = choices.find((each) => each === (this.fields[name] ?? null))
    if (choice === undefined) throw invalid(`${name} must be one of ${choices.map(String).join(', ')}`)
    return choice
  }

  flag(name: string, fallback?: boolean): boolean {
    const value = this.fields[name] ?? fallback
    if (typeof value !== 'boolean') throw invalid(`${name} must be true or false`)
    return value
  }

  number(name: string, min: number, max: number): number {
    const value = this.fields[name]
    if (typeof value !== 'number' || value < min || value > max) throw invalid(`${name} must be from ${min} to ${max}`)
    return value
  }

  optionalNumber(name: string, min: number, max: number): number | null {
    return this.has(name) ? this.number(name, min, max) : null
  }

  /** Always in one form, because times are compared as text. */
  time(name: string): string {
    const time = new Date(this.text(name))
    if (Number.isNaN(time.getTime())) throw invalid(`${name} must be a time`)
    return time.toISOString()
  }

  optionalTime(name: string): string | null {
    return this.has(name) ? this.time(name) : null
  }

  object(name: string): Body | null {
    return this.has(name) ? new Body(this.fields[name]) : null
  }

  objects(name: string): Body[] {
    return this.list(name).map((value) => new Body(value))
  }

  list(name: string): unknown[] {
    const value = this.fields[name] ?? []
    if (!Array.isArray(value)) throw invalid(`${name} must be a list`)
    return value
  }
}
