import { beijingDate } from '@/core/rules/billing/beijing-days'
import { sumOf } from '@/core/rules/lists'
import type { App } from '../app'
import { interviewMinutesOf, meteredUsesOf } from '../billing/reports'
import { MINUTE } from '../time'

/** What is left of this month's free minutes, which interviews and recordings share. */
export function freeMsLeft(app: App, companyId: string): number {
  const used = sumOf(meteredUsesOf(app, companyId, beijingDate().slice(0, 7)), ({ freeMs }) => freeMs)
  return Math.max(0, interviewMinutesOf(app, companyId) * MINUTE - used)
}
