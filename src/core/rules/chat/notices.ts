// The notices that a failed run or an empty wallet leaves in a conversation. `body` is a system message's parsed JSON.
import type { Translate } from '../../i18n'
import { beijingDateOf } from '../billing/beijing-days'
import { rewriteEngineFailureText, rewriteEngineHint } from '../employees/engine-hints'
import { MANAGED_ENGINE } from '../employees/engines'
import { fieldsOf, isFiniteNumber, isString, stringOrEmpty, trimmedOrNull } from '../values'

export const ENGINE_FAILURE_NOTICE_KIND = 'byoa_engine_failed'
const FAILURE_KIND_PATTERN = /^[a-z][a-z0-9-]{0,39}$/
const ENGINE_ID_PATTERN = /^[a-z0-9][a-z0-9_-]{0,31}$/
const MAX_FAILURE_HINT_CHARS = 1000
export const MAX_FAILURE_PAUSE_MS = 7 * 24 * 3_600_000
const MAX_FAILURES = 10_000

export interface EngineFailure {
  failureKind?: string
  engine?: string
  hint?: string
  pauseMs?: number
  /** In a row. */
  failures?: number
}

const matching = (pattern: RegExp, value: unknown) => (isString(value) && pattern.test(value) ? value : undefined)

function noticeKindOf(body: unknown): string {
  const { kind, noticeKind } = fieldsOf(body)
  return kind === 'notice' ? stringOrEmpty(noticeKind) : ''
}

/** Every field stands or falls by itself. */
export function parseEngineFailure(value: unknown): EngineFailure | null {
  const { pauseMs, failures, ...texts } = fieldsOf(value)
  const engine = matching(ENGINE_ID_PATTERN, texts.engine)
  const isCount = isFiniteNumber(failures) && Number.isInteger(failures) && failures >= 1 && failures <= MAX_FAILURES
  const failure: EngineFailure = {
    failureKind: matching(FAILURE_KIND_PATTERN, texts.failureKind),
    engine: engine === MANAGED_ENGINE ? undefined : engine,
    hint: rewriteEngineHint(stringOrEmpty(texts.hint), engine).slice(0, MAX_FAILURE_HINT_CHARS) || undefined,
    pauseMs: isFiniteNumber(pauseMs) && pauseMs > 0 ? Math.round(Math.min(pauseMs, MAX_FAILURE_PAUSE_MS)) : undefined,
    failures: isCount ? failures : undefined,
  }
  return Object.values(failure).some((field) => field !== undefined) ? failure : null
}

export const engineFailureOfNotice = (body: unknown) =>
  noticeKindOf(body) === ENGINE_FAILURE_NOTICE_KIND ? parseEngineFailure(fieldsOf(body).failure) : null

export const noticeHint = (noticeKind: unknown, text: string) =>
  noticeKind === ENGINE_FAILURE_NOTICE_KIND ? rewriteEngineFailureText(text) : text

type RunFailureAction = 'usage' | 'newSession' | 'contactAdmin'

export function runFailureActions(failureKind: string | null | undefined, isManager: boolean): RunFailureAction[] {
  if (failureKind === 'wallet-exhausted' || failureKind === 'budget-exceeded')
    return [isManager ? 'usage' : 'contactAdmin']
  return failureKind === 'content-risk' ? [isManager ? 'newSession' : 'contactAdmin'] : []
}

/** `at` may be a bare time of day, which is no timestamp. */
export function messageTimestamp({ createdAt, at }: { createdAt?: string | null; at?: string | null }): string | null {
  const candidates = [createdAt, matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d/, at)]
  return candidates.find((time) => time && !Number.isNaN(Date.parse(time))) ?? null
}

export function minutesLeft(start: string | null | undefined, windowMs: number | null | undefined, now: number) {
  const left = start && windowMs ? Date.parse(start) + windowMs - now : 0
  return left > 0 ? Math.ceil(left / 60_000) : null
}

/** `stale`: the credits have since been restored. */
export const parseWalletNotice = (body: unknown) =>
  noticeKindOf(body).startsWith('wallet-exhausted:') ? { stale: fieldsOf(body).stale === true } : null

/** The day is the wallet's, which keeps Beijing time wherever the reader is. */
export function walletRecoveredText(createdAt: string | null | undefined, t: Translate): string {
  const date = new Date(beijingDateOf(createdAt ?? ''))
  if (Number.isNaN(date.getTime())) return t('walletNotice.recoveredUndated')
  return t('walletNotice.recovered', { month: date.getUTCMonth() + 1, day: date.getUTCDate() })
}

export function walletNoticePreview(body: unknown, createdAt: string | null | undefined, t: Translate): string | null {
  const notice = parseWalletNotice(body)
  if (!notice) return null
  return notice.stale ? walletRecoveredText(createdAt, t) : trimmedOrNull(fieldsOf(body).text)
}

/** The first sentence of a knowledge review's notice, without the clause that says who is waited for. */
export function reviewNoticeSummary(text: unknown): string | null {
  const [sentence = ''] = stringOrEmpty(text).trim().split('。')
  return trimmedOrNull(sentence.replace(/，?待有审核权的人处理$/, ''))
}
