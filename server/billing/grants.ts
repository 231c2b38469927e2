// The wallet as operators see it, and the credits that they grant by hand.
import { isDeepStrictEqual } from 'node:util'
import type { CreditWallet, GrantRecord } from '@/core/api/platform/billing'
import { isDay } from '@/core/rules/billing/beijing-days'
import { creditsToUnits, unitsToCredits } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { audit } from '../company/audit'
import { nameOf } from '../company/participants'
import type { Body } from '../http/body'
import { companyAt } from '../http/operator'
import { conflict, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { newId } from '../ids'
import { newestFirst, now } from '../time'
import type { MinuteGrantRecord, PackRecord } from './records'
import { addPack, balanceOf, walletOf } from './wallet'

const RECENT_RECEIPTS = 10

export function dayIn(body: Body, name: string): string {
  const day = body.text(name)
  if (!isDay(day)) throw invalid(`${name} must be a day`)
  return day
}

function creditWalletOf(app: App, companyId: string): CreditWallet {
  const { packs, overdraft } = balanceOf(app, companyId)
  const grants = packs.map(({ id, kind, credits, remaining, validFrom, expiresAt }) => ({
    id,
    kind,
    validFrom,
    expiresAt,
    credits: unitsToCredits(credits),
    remainingCredits: unitsToCredits(remaining),
  }))
  return { ...walletOf(app, companyId), overdraftCredits: unitsToCredits(overdraft), grants }
}

type Grant = PackRecord | MinuteGrantRecord

function toReceipt(app: App, grant: Grant): GrantRecord {
  const { id, requestId = '', kind, validFrom, expiresAt, createdAt, grantedBy = '', contractRef, note } = grant
  return {
    id,
    requestId,
    kind,
    validFrom,
    expiresAt,
    createdAt,
    contractRef,
    note,
    ...('minutes' in grant
      ? { amount: String(grant.minutes), unit: 'minutes' }
      : { amount: unitsToCredits(grant.credits), unit: 'credits' }),
    grantedBy: nameOf(app, grantedBy) ?? grantedBy,
  }
}

/** The same request again is answered with what it booked. */
function grantOnce<Amount extends object>(
  call: PersonCall,
  earlier: readonly Grant[],
  amount: Amount,
  book: (app: App, draft: Amount & Omit<PackRecord, 'id' | 'createdAt' | 'kind' | 'credits'>) => Grant,
): { receipt: GrantRecord } {
  const { body } = call
  const { id: companyId, entitlement } = companyAt(call)
  const requestId = body.text('requestId', 128)
  const [validFrom, expiresAt] = [dayIn(body, 'validFrom'), dayIn(body, 'expiresAt')]
  if (expiresAt <= validFrom) throw invalid('expiresAt must be after validFrom')
  const content = { ...amount, validFrom, expiresAt, note: body.optionalText('note') ?? '' }

  const booked = earlier.find((grant) => grant.requestId === requestId)
  if (booked) {
    if (isDeepStrictEqual(booked, { ...booked, ...content })) return { receipt: toReceipt(call, booked) }
    throw conflict('This request id was used for another grant', 'grant_request_conflict')
  }
  if (!entitlement) throw conflict('company entitlement required')
  const origin = { companyId, requestId, grantedBy: call.user.id, contractRef: entitlement.contractRef }
  return { receipt: toReceipt(call, book(call, { ...content, ...origin })) }
}

function receiptsOf(call: PersonCall, grants: readonly Grant[]): { receipts: GrantRecord[] } {
  const wanted = call.query('requestId')
  const byHand = grants.filter(({ requestId }) => requestId && (!wanted || requestId === wanted))
  return {
    receipts: newestFirst(byHand.reverse(), ({ createdAt }) => createdAt)
      .slice(0, RECENT_RECEIPTS)
      .map((grant) => toReceipt(call, grant)),
  }
}

export function addMinuteGrant(
  app: App,
  draft: Omit<MinuteGrantRecord, 'id' | 'createdAt'> & Partial<MinuteGrantRecord>,
) {
  const grant = app.db.minuteGrants.put({ id: newId('minutes-'), createdAt: now(), ...draft })
  const { id: objectId, companyId, kind, minutes, validFrom, expiresAt, createdAt: at, grantedBy: actorId } = grant
  const detail = { kind, seconds: minutes * 60, validFrom, expiresAt }
  audit(app, { kind: 'phone_minutes_granted', companyId, objectId, detail, at, actorId })
  return grant
}

const packsAt = (call: PersonCall) => call.db.packs.by('company', companyAt(call).id)
const minuteGrantsAt = (call: PersonCall) => call.db.minuteGrants.by('company', companyAt(call).id)

export const grantRoutes = [
  asOperator('GET /admin/kovra/companies/:companyId/wallet', (call) => ({
    wallet: creditWalletOf(call, companyAt(call).id),
  })),

  asOperator('GET /admin/kovra/companies/:companyId/credit-grants', (call) => receiptsOf(call, packsAt(call))),
  asOperator('POST /admin/kovra/companies/:companyId/credit-grants', (call) => {
    const earlier = packsAt(call)
    const kind = call.body.oneOf('kind', ['topup', 'adjustment'])
    const credits = Number(creditsToUnits(call.body.text('credits')) ?? 0n)
    if (!Number.isSafeInteger(credits) || credits === 0 || (kind === 'topup' && credits < 0))
      throw invalid('credits is not a valid amount')
    return grantOnce(call, earlier, { kind, credits }, addPack)
  }),

  asOperator('GET /admin/kovra/companies/:companyId/phone/minute-grants', (call) =>
    receiptsOf(call, minuteGrantsAt(call)),
  ),
  asOperator('POST /admin/kovra/companies/:companyId/phone/minute-grants', (call) => {
    const earlier = minuteGrantsAt(call)
    const kind = call.body.oneOf('kind', ['booster', 'adjustment', 'test'])
    const minutes = call.body.optionalNumber('minutes', 1, 100_000)
    if (!minutes || !Number.isInteger(minutes)) throw invalid('minutes must be a whole number')
    return grantOnce(call, earlier, { kind, minutes }, addMinuteGrant)
  }),
]
