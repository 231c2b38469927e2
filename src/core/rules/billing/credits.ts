// Credit amounts are decimal texts. They are added and compared as whole numbers of their smallest unit, never as floats.
import type { Decimal } from '../../api/common'

const FRACTION_DIGITS = 7
const CREDITS = /^(-?\d+)(?:\.(\d{1,7}))?$/

export const UNITS_PER_CREDIT = 10 ** FRACTION_DIGITS
export const CREDITS_PER_YUAN = 100
/** Granted each month for every seat on the platform's model. */
export const CREDITS_PER_PLATFORM_SEAT = 60_000

/** Takes a minus sign too: an adjustment or an overdrawn balance has one. */
export function creditsToUnits(text: string | null | undefined): bigint | null {
  const [, whole, fraction = ''] = CREDITS.exec(text?.trim() ?? '') ?? []
  return whole ? BigInt(whole + fraction.padEnd(FRACTION_DIGITS, '0')) : null
}

/** The shortest text that says it exactly: "12.5", "-0.0000001", "0". */
export function unitsToCredits(units: bigint | number): Decimal {
  const digits = String(BigInt(units < 0 ? -units : units)).padStart(FRACTION_DIGITS + 1, '0')
  const fraction = digits.slice(-FRACTION_DIGITS).replace(/0+$/, '')
  return `${units < 0 ? '-' : ''}${digits.slice(0, -FRACTION_DIGITS)}${fraction && `.${fraction}`}`
}

/** What is missing or no amount counts as nothing. */
export const sumCredits = (amounts: readonly (Decimal | null | undefined)[]) =>
  unitsToCredits(amounts.reduce((sum, amount) => sum + (creditsToUnits(amount) ?? 0n), 0n))

/** An amount above zero. */
export const isValidCredits = (text: string) => (creditsToUnits(text) ?? 0n) > 0n

export function creditsExceed(amount: string, cap: string | null | undefined): boolean {
  const [units, capUnits] = [creditsToUnits(amount), creditsToUnits(cap)]
  return units !== null && capUnits !== null && units > capUnits
}

export const capCredits = (asked: string, cap: string | null | undefined) =>
  cap && creditsExceed(asked, cap) ? { value: cap, capped: true } : { value: asked, capped: false }
