import type { MeteredKind } from '@/core/api/billing/credits'
import { CREDITS_PER_YUAN, UNITS_PER_CREDIT } from '@/core/rules/billing/credits'
import { SECOND } from '../time'
import type { MeteredUse, ModelCall, Tokens, Units } from './records'

export const UNITS_PER_YUAN = CREDITS_PER_YUAN * UNITS_PER_CREDIT
export const YUAN_PER_DOLLAR = 7

/** Yuan for a million tokens. */
export const MODEL_PRICES = new Map<string, Tokens>([
  ['kovra-lite', { input: 1, cachedInput: 0.1, output: 4 }],
  ['kovra-pro', { input: 20, cachedInput: 2, output: 100 }],
  ['kovra-max', { input: 100, cachedInput: 10, output: 500 }],
])
export const DEFAULT_MODEL = 'kovra-pro'

export const CREDITS_PER_MINUTE: Record<MeteredKind, number> = { live_call: 75, transcription: 12, phone_call: 30 }

/** What it costs by the price list, whoever pays; none for a model without a price or a call without a count. */
export function priceOf(use: ModelCall | MeteredUse): Units | null {
  if (use.kind !== 'model') {
    const seconds = Math.ceil((use.measuredMs - use.freeMs) / SECOND)
    return Math.round((seconds * CREDITS_PER_MINUTE[use.kind] * UNITS_PER_CREDIT) / 60)
  }
  const { model, tokens } = use
  const price = MODEL_PRICES.get(model)
  if (!price || !tokens) return null
  const microYuan = tokens.input * price.input + tokens.cachedInput * price.cachedInput + tokens.output * price.output
  return Math.round(microYuan * (UNITS_PER_YUAN / 1_000_000))
}

const SHORTEST_BILLED_CALL_MS = 10 * SECOND

/** A call or a recording, with the rule that decides whether it is billed. */
export function metered(kind: MeteredKind, measuredMs: number, { freeMs = 0, failed = false } = {}): MeteredUse {
  const use = { kind, measuredMs, freeMs: 0 }
  const isCall = kind !== 'transcription'
  if (failed) return { ...use, rule: 'call_failed' }
  if (isCall && measuredMs < SHORTEST_BILLED_CALL_MS) return { ...use, rule: 'too_short' }
  if (freeMs < measuredMs) return { ...use, freeMs, rule: 'billed' }
  return { ...use, freeMs: measuredMs, rule: isCall ? 'interview_quota' : 'transcription_quota' }
}
