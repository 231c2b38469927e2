import type { UsageDimension } from '@/core/api/billing/credits'
import { extendedApi } from '@/core/api/extended'
import type { Translate } from '@/core/i18n'
import { lastDays } from '@/core/rules/billing/beijing-days'
import { groupUsageBy, sumUsageTotals, type UsageTotals } from '@/core/rules/billing/usage-totals'
import { dotted } from '@/core/rules/lists'

export type UsageBundle = Awaited<ReturnType<typeof loadUsageBundle>>

/** Today in Beijing and the days before it. Without the organisation, departments only go by their ids. */
export async function loadUsageBundle(days: number) {
  const period = lastDays(days)
  const by = async (dimension: UsageDimension) =>
    groupUsageBy((await extendedApi.usageSummary({ ...period, groupBy: [dimension] })).rows, dimension)
  const [{ rows, cacheHitPercent, timeZone }, byDay, byAgent, byCategory, byDepartment, org] = await Promise.all([
    extendedApi.usageSummary(period),
    by('day'),
    by('agent'),
    by('usageCategory'),
    by('department'),
    extendedApi.org().catch(() => null),
  ])
  const departmentNames = new Map(org?.departments.map(({ id, name }) => [id, name]))
  const total = sumUsageTotals(rows)
  return { ...period, total, cacheHitPercent, timeZone, byDay, byAgent, byCategory, byDepartment, departmentNames }
}

/** What the sum of credits leaves out. */
export const usageCreditsFoot = ({ credits, unpriced, payerUnknown }: UsageTotals, t: Translate) =>
  dotted(
    credits === null ? t('adm.usage.creditsNone') : unpriced > 0 && t('adm.usage.creditsFoot', { n: unpriced }),
    payerUnknown > 0 && t('adm.usage.payerUnknownFoot', { n: payerUnknown }),
  )

const DAY_LABELS = 6
const LOWEST_BAR_PERCENT = 2

/** The last day always, and none so near to it that the two would touch. */
export function isLabelledDay(index: number, count: number): boolean {
  const step = Math.max(1, Math.ceil(count / DAY_LABELS))
  const toLast = count - 1 - index
  return toLast === 0 || (index % step === 0 && toLast >= step / 2)
}

/** However little a day cost, it can be told from one that cost nothing. */
export const barPercent = (credits: number, most: number) =>
  credits > 0 ? Math.max(LOWEST_BAR_PERCENT, (credits / most) * 100) : 0
