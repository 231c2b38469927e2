import { expect } from 'vitest'
import type { CompanyWallet, UsageAttribution, UsageRow, UsageSummary } from '@/core/api/billing/credits'
import { beijingDateOf } from '@/core/rules/billing/beijing-days'
import { sumCredits, unitsToCredits } from '@/core/rules/billing/credits'
import { companies, employees } from '../testing'
import { test as plainTest } from '../testing/fixture'

const test = plainTest.extend({ layers: ['history'] })

const creditsOf = (rows: UsageRow[]) => sumCredits(rows.map(({ billableCredits }) => billableCredits))

test('every grouping and every step down to the work items adds up to the same credits', async ({ owner }) => {
  const summed = async (groupBy: string) =>
    creditsOf((await owner.get<UsageSummary>(`/kovra/usage/summary?groupBy=${groupBy}`)).rows)
  const total = await summed('')
  expect(Number(total)).toBeGreaterThan(0)
  for (const groupBy of ['day', 'agent', 'usageCategory', 'department']) expect(await summed(groupBy)).toBe(total)

  async function follow([by, ...below]: (keyof UsageRow['group'])[], filters: string, expected: string) {
    if (!by) return
    const { rows } = await owner.get<UsageAttribution>(`/kovra/usage/attribution?by=${by}${filters}`)
    expect(creditsOf(rows)).toBe(expected)
    for (const row of rows) await follow(below, `${filters}&${by}Id=${row.group[by] ?? '__none__'}`, creditsOf([row]))
  }
  await follow(['department', 'project', 'agent', 'workItem'], '', total)
})

test('model calls and what is billed by the minute make the wallet’s use', async ({ owner, server }) => {
  const { wallet } = await owner.get<{ wallet: CompanyWallet }>('/kovra/wallet')
  const from = wallet.periodStart ?? ''
  const { rows } = await owner.get<UsageSummary>(`/kovra/usage/summary?from=${from}`)
  const metered = server.app.db.usage
    .by('company', companies.songjian)
    .filter(({ kind, at }) => kind !== 'model' && beijingDateOf(at) >= from)
  expect(metered.length).toBeGreaterThan(0)
  expect(sumCredits([creditsOf(rows), ...metered.map(({ credits }) => unitsToCredits(credits ?? 0))])).toBe(
    wallet.usedCredits,
  )
})

test('calls whose payer is unknown have no amount, which is not the same as costing nothing', async ({
  owner,
  server,
}) => {
  const { usage } = server.app.db
  const own = usage.by('company', companies.songjian).filter(({ employeeId }) => employeeId === employees.writer.id)
  server.write(() => own.map((use) => usage.update(use, { payer: 'unknown', credits: 0 })))
  const { rows } = await owner.get<UsageSummary>('/kovra/usage/summary?groupBy=agent')
  expect(rows.find(({ group }) => group.agent === employees.writer.id)?.billableCredits).toBeNull()
})
