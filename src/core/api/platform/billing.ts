import type { CompanyWallet } from '../billing/credits'
import type { Day, Decimal, Iso } from '../common'

export interface CreditPack {
  id: string
  kind: 'monthly' | 'topup' | 'adjustment'
  credits: Decimal
  remainingCredits: Decimal
  validFrom: Day
  /** Exclusive. */
  expiresAt: Day
}

export interface CreditWallet extends CompanyWallet {
  overdraftCredits: Decimal
  grants: CreditPack[]
}

export type GrantUnit = 'credits' | 'minutes'

export interface GrantRequest extends Pick<CreditPack, 'validFrom' | 'expiresAt'> {
  requestId: string
  kind: string
  note: string
}

export interface GrantRecord extends Omit<GrantRequest, 'note'> {
  id: string
  amount: Decimal
  unit: GrantUnit
  createdAt: Iso
  grantedBy: string
  contractRef?: string | null
  note?: string
}

export interface PlatformUsageRow {
  group: { billingOwner?: string | null; usageCategory?: string | null; agent?: string | null }
  calls: number
  unmeasuredCalls: number
  providerCost: Decimal | null
  billableCost: Decimal | null
  billableCredits: Decimal | null
}

type DayTotal = { calls: number; billableCost: Decimal | null }

export interface UsageReconcileReport {
  ok: boolean
  mismatchedDays: number
  comparedThrough: Day | null
  estimatedCalls: number
  payerUnknownCalls: number
  unpricedCalls: number
  days: { day: Day; currency: string; matches: boolean; ledger: DayTotal; rollup: DayTotal }[]
}

export interface PhoneUsageSummary {
  /** `null` while calls have no price. */
  creditsPerMinute: number | null
  month: string
  monthSeconds: number
  monthCredits: Decimal
  wallet: Pick<CompanyWallet, 'enforced' | 'balanceCredits'>
  byAgent: {
    agentId: string
    name?: string
    calls: number
    seconds: number
    reservedSeconds: number
    credits: Decimal
  }[]
}
