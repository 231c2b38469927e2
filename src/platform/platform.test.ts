import { expect, test } from 'vitest'
import type { CompanyDirectoryRow } from '@/core/api/platform/companies'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { formatPhoneDuration } from '@/core/rules/phone/amounts'
import { directoryRowAlertSummary } from '@/core/rules/platform/alerts'
import { entitlementProblems } from '@/core/rules/platform/entitlement'
import { usageByAgent, usageByPayer } from './billing/usage-sums'
import { draftOf, termsOf } from './company/entitlement-fields'
import { trendSeries } from './observability/figures'
import { describeError } from './shared/error-catalogue'
import { searchPaletteResults } from './shell/palette-results'

test.each([
  [new Error('human_seat_limit_reached (409)'), '可邀请成员数已用满'],
  [new Error('platform_model_seat_limit_reached (409)'), '平台模型席位已用满'],
  [Object.assign(new Error('No (409)'), { code: 'seat_limit_reached' }), '数字员工席位已用满'],
  [new Error('Something else (500)'), 'Something else (500)'],
])('%s is worded by its own row', (failure, text) => {
  expect(describeError(failure)).toContain(text)
})

const healthy = {
  id: 'c',
  status: 'active',
  periodEnd: '2026-12-31',
  ownerClaimed: true,
  wallet: null,
  attention: [],
  employeesBehind: 2,
  computers: { offline: [] },
}
const low = { enforced: true, status: 'low', balanceCredits: '5' }

test.each([
  [{}, 'green', '正常'],
  [{ periodEnd: '2026-03-15' }, 'red', '14 天后到期'],
  [{ periodEnd: '2026-03-16' }, 'amber', '15 天后到期'],
  [{ periodEnd: '2026-04-01' }, 'green', '正常'],
  [{ periodEnd: '2026-02-28', wallet: low }, 'red', '合同已过期 等 2 项'],
  [{ periodEnd: '2026-03-02', status: 'suspended' }, 'amber', '合同暂停'],
  [{ status: null, ownerClaimed: false }, 'gray', '待签约'],
  [
    { status: null, computers: { offline: [{ employees: 0 }, { employees: 2 }, { employees: 1 }] } },
    'red',
    '电脑离线 等 2 项',
  ],
])('a company with %j stands as %s', (trouble, tone, label) => {
  const row = { ...healthy, ...trouble } as unknown as CompanyDirectoryRow
  expect(directoryRowAlertSummary(row, '2026-03-01')).toMatchObject({ tone, label })
})

test.each([
  [{}, 0],
  [{ seatsTotal: '' }, 1],
  [{ seatsHosted: '1' }, 1],
  [{ maxUploadBytes: '2.5', billingAnchorDay: '32' }, 2],
])('a contract edited by %j has %i problems', (edit, count) => {
  expect(entitlementProblems(termsOf({ ...draftOf(null), ...edit }))).toHaveLength(count)
})

test('the palette ranks exact before prefix before substring, and lists a template once', () => {
  const companies = ['deco', 'corner', 'co'].map((name) => ({ id: name, name, slug: name }))
  const blueprints = [1, 3, 2].map(
    (version) => ({ id: 'copy', name: 'Copy', version, status: 'active' }) as BlueprintVersion,
  )
  const results = searchPaletteResults(' CO', { companies, blueprints, employees: [], computers: [], connections: [] })
  expect(results.slice(0, 5).map(({ label, route }) => route.version ?? label)).toEqual([
    'co',
    'corner',
    'deco',
    3,
    '企业',
  ])
})

test('what has no price is no cost of zero, and credits add up exactly', () => {
  const row = (billingOwner: string, providerCost: string | null) => ({
    group: { billingOwner, agent: 'a' },
    calls: 1,
    unmeasuredCalls: 0,
    providerCost,
    billableCost: null,
    billableCredits: providerCost,
  })
  const rows = [row('customer', null), row('platform', '0.1'), row('platform', '0.2'), row('unknown', '9')]
  expect(usageByPayer(rows).map(({ provider }) => provider)).toEqual(['0.3', null, '9'])
  expect(usageByAgent(rows)).toEqual([
    { agentId: 'a', calls: 4, credits: '0.3', platformPaid: null, customerOwn: null },
  ])

  const waiting = {
    day: '2026-03-01',
    purpose: 'agenda',
    costCny: 0,
    inputTokens: 5,
    cachedInputTokens: 2,
    pricedCalls: 0,
    unpricedCalls: 1,
  }
  expect([trendSeries([waiting], 'cny'), trendSeries([waiting], 'tokens')[0]?.total]).toEqual([[], 7])
})

test('phone durations', () => {
  expect([null, 0.4, 59, 599, 659, 3601, 3660].map(formatPhoneDuration).join()).toBe(
    '—,0 分,59 秒,9 分 59 秒,10 分,1 小时,1 小时 1 分',
  )
})
