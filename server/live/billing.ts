import type { CallBilling, CallQuote } from '@/core/api/live/live-calls'
import { UNITS_PER_CREDIT, unitsToCredits } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { billsMinutes, blockOf, charge } from '../billing/ledger'
import { CREDITS_PER_MINUTE, metered } from '../billing/prices'
import { balanceOf, walletOf } from '../billing/wallet'
import { HOUR, MINUTE, now } from '../time'
import type { LiveCallRecord } from './records'
import { sceneKindOf } from './scenes'

export const LONGEST_CALL_MS = 2 * HOUR

/** How long the company's credits pay for a call; without end where nobody holds it to its balance. */
function paidMs(app: App, companyId: string): number {
  if (!billsMinutes(app, companyId) || !walletOf(app, companyId).enforced) return Infinity
  return (Math.max(0, balanceOf(app, companyId).balance) / UNITS_PER_CREDIT / CREDITS_PER_MINUTE.live_call) * MINUTE
}

const freeMsOf = (app: App, { scene, companyId }: LiveCallRecord) =>
  sceneKindOf(app, scene)?.freeMs?.(app, companyId) ?? 0

export const affordableMs = (app: App, call: LiveCallRecord) => freeMsOf(app, call) + paidMs(app, call.companyId)

export function quoteOf(app: App, companyId: string, scene: string | null | undefined): CallQuote {
  const own = sceneKindOf(app, scene)?.quote?.(app, companyId)
  if (own) return own
  const isBlocked = billsMinutes(app, companyId) && blockOf(app, { companyId, kind: 'live_call' }) !== null
  const leftMs = paidMs(app, companyId)
  return {
    allowed: !isBlocked,
    code: isBlocked ? 'insufficient_credits' : undefined,
    mode: 'billable',
    lowBalance: leftMs < LONGEST_CALL_MS,
    minutesLeft: leftMs === Infinity ? undefined : Math.floor(leftMs / MINUTE),
    creditsPerMinute: CREDITS_PER_MINUTE.live_call,
  }
}

/** Books a call that was connected and is over. */
export function billCall(app: App, call: LiveCallRecord): CallBilling | undefined {
  const { companyId, agentId: employeeId } = call
  if (!billsMinutes(app, companyId)) return undefined
  const freeMs = freeMsOf(app, call)
  const use = metered('live_call', call.durationMs ?? 0, { freeMs, failed: call.state === 'failed' })
  const projectId = app.db.conversations.get(call.conversationId)?.projectId
  const { credits } = charge(app, { companyId, employeeId, projectId, at: call.endedAt ?? now(), ...use })
  return {
    mode: freeMs > 0 && use.rule !== 'billed' ? 'interview_free' : 'billable',
    rule: use.rule,
    billedMs: use.rule === 'billed' ? use.measuredMs - use.freeMs : 0,
    credits: unitsToCredits(credits ?? 0),
    interviewRemainingMinutes: freeMs > 0 ? Math.floor((freeMs - use.freeMs) / MINUTE) : null,
  }
}
