import type { LiveCall } from '@/core/api/live/live-calls'
import { dateFormatter } from '@/core/format/time'
import { type Translate, useLocaleCode } from '@/core/i18n'
import { callDurationText, isCallOngoing, liveCallOutcome } from '@/core/rules/live/live-call'
import { endReasonText } from '../call-notices'

// `hour12: false` would write five past midnight as 24:05 in English.
const formatCallTime = dateFormatter({
  month: 'numeric',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
})

export function useCallTimeFormatter(): (time: string | null | undefined) => string {
  const locale = useLocaleCode() === 'en' ? 'en-US' : 'zh-CN'
  return (time) => (time ? formatCallTime(time, locale) : '')
}

/** How the call went, and how long it took if it was connected. */
export function callOutcomeText(t: Translate, call: LiveCall, agentName: string | null): string {
  const outcome = liveCallOutcome(call)
  const words = (outcome === 'ended' && endReasonText(t, call.endReason, agentName)) || t(`live.card.${outcome}`)
  return outcome === 'ended' || outcome === 'failed' ? `${words} · ${callDurationText(call.durationMs, t)}` : words
}

export const CALL_OUTCOME_TONES = { ended: undefined, missed: 'amber', failed: 'red', ongoing: 'green' } as const

export const mayHaveSummary = (call: LiveCall) => Boolean(call.connectedAt) && !isCallOngoing(call)
