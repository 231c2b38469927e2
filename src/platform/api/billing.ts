import type { MeteredUsageMonth } from '@/core/api/billing/credits'
import type { Day, Decimal, Rows } from '@/core/api/common'
import type * as Api from '@/core/api/platform/billing'
import { path } from '@/core/api/request'
import { get, post, put, queryString, whenSet } from './request'

const grantsPath = (companyId: string, unit: Api.GrantUnit) =>
  path`/kovra/companies/${companyId}/` + (unit === 'credits' ? 'credit-grants' : 'phone/minute-grants')

export const billingApi = {
  wallet: (companyId: string) => get<{ wallet: Api.CreditWallet }>(path`/kovra/companies/${companyId}/wallet`),
  metered: (companyId: string, month?: string) =>
    get<MeteredUsageMonth>(path`/kovra/companies/${companyId}/metered` + whenSet({ month })),
  setInterviewQuota: (companyId: string, monthlyMinutes: number | null, note: string | null) =>
    put(path`/kovra/companies/${companyId}/interview-quota`, { monthlyMinutes, note }),
  usage: (companyId: string, from: Day, to: Day, groupBy: string) =>
    get<Rows<Api.PlatformUsageRow>>(`/kovra/usage/summary?${queryString({ companyId, from, to, groupBy })}`),
  reconcile: (companyId: string, from: Day, to: Day) =>
    get<Api.UsageReconcileReport>(`/kovra/usage/reconcile?${queryString({ companyId, from, to })}`),
  phoneUsage: (companyId: string) =>
    get<{ summary: Api.PhoneUsageSummary }>(path`/kovra/companies/${companyId}/phone/usage`),

  grantReceipts: (companyId: string, unit: Api.GrantUnit, requestId?: string) =>
    get<{ receipts: Api.GrantRecord[] }>(grantsPath(companyId, unit) + whenSet({ requestId })),
  grantCredits: (companyId: string, body: Api.GrantRequest & { credits: Decimal }) =>
    post<{ receipt: Api.GrantRecord }>(grantsPath(companyId, 'credits'), body),
  grantPhoneMinutes: (companyId: string, body: Api.GrantRequest & { minutes: number }) =>
    post<{ receipt: Api.GrantRecord }>(grantsPath(companyId, 'minutes'), body),
}
