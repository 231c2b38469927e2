// Credit amounts are decimal texts. They are compared as whole numbers of their smallest unit, never as floats.

const FRACTION_DIGITS = 7
const CREDITS = /^(\d+)(?:\.(\d{1,7}))?$/

export function creditsToUnits(text: string | null | undefined): bigint | null {
  const [, whole, fraction = ''] = CREDITS.exec(text?.trim() ?? '') ?? []
  return whole ? BigInt(whole + fraction.padEnd(FRACTION_DIGITS, '0')) : null
}

export const isValidCredits = (text: string) => Boolean(creditsToUnits(text))

export function creditsExceed(amount: string, cap: string | null | undefined): boolean {
  const [units, capUnits] = [creditsToUnits(amount), creditsToUnits(cap)]
  return units !== null && capUnits !== null && units > capUnits
}

export const capCredits = (asked: string, cap: string | null | undefined) =>
  cap && creditsExceed(asked, cap) ? { value: cap, capped: true } : { value: asked, capped: false }
