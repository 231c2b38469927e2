import { expect, test } from 'vitest'
import { blankCompany, defaultContractEnd, FIRST_CHOICES, planCompany, withGeneral, withPlan } from './provision-plan'

const filled = { ...blankCompany(), name: ' 云岭 ', pendingOwnerEmail: 'Owner@Yunling.example ' }

test('a contract runs for a year', () => {
  expect(['2024-03-01', '2024-02-29'].map(defaultContractEnd)).toEqual(['2025-02-28', '2025-02-28'])
})

test.each<[Partial<typeof filled>, problems: string[]]>([
  [{ name: ' ' }, []],
  [{ pendingOwnerEmail: 'owner@yunling' }, []],
  [{ periodEnd: '2020-01-01' }, ['合同结束日']],
  [{ seatsTotal: '0' }, ['数字员工席位至少', '不能超过']],
  [{ seatsPlatformModel: '' }, ['非负整数']],
  [{ membersCapped: 'yes', humanSeats: '0' }, ['可邀请成员数']],
])('a company with %j is not opened', (edit, problems) => {
  const plan = planCompany({ ...filled, ...edit }, FIRST_CHOICES)
  expect(plan.request).toBeNull()
  expect(plan.problems).toEqual(problems.map((text) => expect.stringContaining(text)))
})

test('another plan takes back only what plans switch', () => {
  const flags = { kovra_work_replay: false, kovra_live_call: true }
  const choices = withPlan(withGeneral({ ...FIRST_CHOICES, flags }, true), 'standard')
  expect(planCompany(filled, choices).request).toMatchObject({
    name: '云岭',
    entitlement: { pendingOwnerEmail: 'owner@yunling.example' },
    flags: { kovra_work_replay: true, kovra_live_call: true, kovra_self_serve_agents: true },
  })
})
