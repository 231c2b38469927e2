import type { PlatformUsageRow } from '@/core/api/platform/billing'
import { sumCredits } from '@/core/rules/billing/credits'
import { sumOf } from '@/core/rules/lists'

export const UsagePayerLabels = {
  charged: '扣客户积分',
  absorbed: '平台代付 · 协作辅助',
  own: '客户自带模型账号',
  unknown: '付款方未知',
}
type Payer = keyof typeof UsagePayerLabels

function payerOf({ group }: PlatformUsageRow): Payer {
  if (group.billingOwner === 'customer') return 'own'
  if (group.billingOwner !== 'platform') return 'unknown'
  return group.usageCategory === 'collab_assist' ? 'absorbed' : 'charged'
}

/** `provider` is `null` when no row has a price, which is not a cost of zero. */
function totalsOf(rows: PlatformUsageRow[]) {
  const isPriced = rows.some(({ providerCost }) => providerCost !== null)
  return {
    calls: sumOf(rows, (row) => row.calls),
    unmeasured: sumOf(rows, (row) => row.unmeasuredCalls),
    provider: isPriced ? sumCredits(rows.map((row) => row.providerCost)) : null,
    credits: sumCredits(rows.map((row) => row.billableCredits)),
  }
}

const paidBy = (rows: PlatformUsageRow[], payer: Payer) => totalsOf(rows.filter((row) => payerOf(row) === payer))

export const usageByPayer = (rows: PlatformUsageRow[]) =>
  (Object.keys(UsagePayerLabels) as Payer[])
    .map((payer) => ({ payer, ...paidBy(rows, payer) }))
    .filter(({ calls }) => calls > 0)

/** Most calls first. The company's own calls are one row without an employee. */
export const usageByAgent = (rows: PlatformUsageRow[]) =>
  [...new Set(rows.map(({ group }) => group.agent ?? null))]
    .map((agentId) => {
      const own = rows.filter(({ group }) => (group.agent ?? null) === agentId)
      return {
        agentId,
        calls: totalsOf(own).calls,
        platformPaid: paidBy(own, 'absorbed').provider,
        credits: paidBy(own, 'charged').credits,
        customerOwn: paidBy(own, 'own').provider,
      }
    })
    .sort((a, b) => b.calls - a.calls)
