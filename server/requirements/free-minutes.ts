import { beijingDate, beijingDateOf } from '@/core/rules/billing/beijing-days'
import type { App } from '../app'
import { sumOf } from '../billing/wallet'
import { MINUTE } from '../time'

/** What is left of this month's free minutes, which interviews and recordings share. */
export function freeMsLeft({ db }: App, companyId: string): number {
  const month = beijingDate().slice(0, 7)
  const quota = (db.companies.get(companyId)?.policies.interviewQuota?.monthlyMinutes ?? 300) * MINUTE
  const used = sumOf(db.usage.by('company', companyId), (use) =>
    use.kind !== 'model' && beijingDateOf(use.at).startsWith(month) ? use.freeMs : 0,
  )
  return Math.max(0, quota - used)
}
