// The wallet as operators see it, and the credits that they grant by hand.
import { isDeepStrictEqual } from 'node:util'
import type { CreditWallet, GrantRecord } from '@/core/api/platform/billing'
import { isDay } from '@/core/rules/billing/beijing-days'
import { creditsToUnits, unitsToCredits } from '@/core/rules/billing/credits'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import type { Body } from '../http/body'
import { companyAt } from '../http/operator'
import { conflict, invalid } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import type { PackRecord } from './records'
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

function toReceipt(app: App, pack: PackRecord): GrantRecord {
  const { id, requestId = '', kind, validFrom, expiresAt, createdAt, grantedBy = '', contractRef, note } = pack
  const amount = unitsToCredits(pack.credits)
  return {
    id,
    requestId,
    amount,
    unit: 'credits',
    kind,
    validFrom,
    expiresAt,
    createdAt,
    grantedBy: nameOf(app, grantedBy) ?? grantedBy,
    contractRef,
    note,
  }
}

function grant(call: PersonCall): PackRecord {
  const { body, db } = call
  const { id: companyId, entitlement } = companyAt(call)
  const requestId = body.text('requestId', 128)
  const content = {
    kind: body.oneOf('kind', ['topup', 'adjustment']),
    credits: Number(creditsToUnits(body.text('credits')) ?? 0n),
    validFrom: dayIn(body, 'validFrom'),
    expiresAt: dayIn(body, 'expiresAt'),
    note: body.optionalText('note') ?? '',
  }
  const { kind, credits } = content
  if (!Number.isSafeInteger(credits) || credits === 0 || (kind === 'topup' && credits < 0))
    throw invalid('credits is not a valid amount')
  if (content.expiresAt <= content.validFrom) throw invalid('expiresAt must be after validFrom')

  const booked = db.packs.by('company', companyId).find((pack) => pack.requestId === requestId)
  if (booked) {
    if (isDeepStrictEqual(booked, { ...booked, ...content })) return booked
    throw conflict('This request id was used for another grant', 'grant_request_conflict')
  }
  if (!entitlement) throw conflict('company entitlement required')
  return addPack(call, {
    companyId,
    requestId,
    ...content,
    grantedBy: call.user.id,
    contractRef: entitlement.contractRef,
  })
}

export const grantRoutes = [
  asOperator('GET /admin/kovra/companies/:companyId/wallet', (call) => ({
    wallet: creditWalletOf(call, companyAt(call).id),
  })),
  asOperator('POST /admin/kovra/companies/:companyId/credit-grants', (call) => ({
    receipt: toReceipt(call, grant(call)),
  })),

  asOperator('GET /admin/kovra/companies/:companyId/credit-grants', (call): { receipts: GrantRecord[] } => {
    const wanted = call.query('requestId')
    const packs = call.db.packs
      .by('company', companyAt(call).id)
      .filter(({ requestId }) => requestId && (!wanted || requestId === wanted))
    return {
      receipts: packs
        .slice(-RECENT_RECEIPTS)
        .toReversed()
        .map((pack) => toReceipt(call, pack)),
    }
  }),

  // Calls are paid in credits, and this server has never granted minutes.
  asOperator('GET /admin/kovra/companies/:companyId/phone/minute-grants', (call): { receipts: GrantRecord[] } => {
    companyAt(call)
    return { receipts: [] }
  }),
]
