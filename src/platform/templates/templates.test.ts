import { expect, test } from 'vitest'
import type { EvaluationRecord } from '@/core/api/platform/rollout'
import type { BlueprintStatus, BlueprintVersion } from '@/core/api/platform/templates'
import { batchUpgradeCandidates, pinnedElsewhereEmployees, summariseEvaluations } from '@/core/rules/platform/rollout'
import { groupBlueprintVersions } from './blueprint-groups'
import { formatAvgRunCost, formatPercent, formatRunDuration } from './quality-figures'
import { compareBlueprintVersions, describeToolProfile } from './version-texts'

const first: BlueprintVersion = {
  id: 'bp',
  version: 1,
  name: '专员',
  status: 'active',
  personaTemplate: '',
  responsibilityTemplate: '',
  toolProfile: { tools: [] },
  modelPolicy: { allowedModels: [] },
  permissionProfile: {},
  approvalPolicy: {},
  evaluationProfile: { cases: [] },
  skillProfile: { 'a.md': 'a', 'b.md': 'b' },
  parameters: [],
}

test.each<[statuses: BlueprintStatus[], current: number, drafts: number[], retired: boolean]>([
  [['deprecated', 'active', 'draft', 'draft'], 2, [4, 3], false],
  [['active', 'draft', 'active'], 3, [], false],
  [['draft', 'draft'], 2, [], false],
  [['deprecated', 'draft', 'retired'], 2, [], false],
  [['retired', 'retired'], 2, [], true],
])('of the versions %j, v%i stands for the template', (statuses, current, drafts, retired) => {
  const [group] = groupBlueprintVersions(
    statuses.map((status, index) => ({ ...first, status, version: index + 1, activeEmployees: 2 })),
  )
  expect(group).toMatchObject({
    current: { version: current },
    pendingDrafts: drafts.map((version) => ({ version })),
    retired,
    employeesOnOtherVersions: 2 * (statuses.length - 1),
  })
})

test('a tool is named with what it may not do, also one that is not declared', () => {
  const capabilityExclusions = { phone: ['*'], wechat: ['send', 'pay'] }
  expect(describeToolProfile({ tools: ['web', 'wechat'], capabilityExclusions })).toEqual([
    'web',
    'wechat（不含：发送、pay）',
    'phone（不含：全部）',
  ])
})

test.each<[Partial<BlueprintVersion>, string[]]>([
  [{ version: 2, status: 'draft', programs: [] }, []],
  [{ skillProfile: { 'c.md': '', 'a.md': 'A' } }, ['skill:a.md changed', 'skill:b.md removed', 'skill:c.md added']],
  [{ parameters: [{ name: 'ledger', description: '', required: true }] }, ['parameters changed']],
  [{ programs: [{ id: 'git', name: 'Git', distribution: 'system' }] }, ['programs changed']],
  [{ connections: [{ alias: 'erp', types: ['http'], tools: [] }] }, ['connections changed']],
  [
    { runtimeProfile: { runtimes: [], modelSource: [] }, eligibleTools: ['web'] },
    ['runtime changed', 'eligibleTools changed'],
  ],
])('a version with %j differs by %j', (changes, expected) => {
  expect(
    compareBlueprintVersions(first, { ...first, ...changes }).map(({ key, change }) => `${key} ${change}`),
  ).toEqual(expected)
})

test('the latest verdict of each declared case counts, and no cases are not all passed', () => {
  const records: EvaluationRecord[] = [
    { caseId: 'a', verdict: 'fail', recordedAt: '2026-01-01' },
    { caseId: 'a', verdict: 'pass', recordedAt: '2026-01-02' },
    { caseId: 'undeclared', verdict: 'pass', recordedAt: '2026-01-03' },
  ]
  expect(summariseEvaluations(['a', 'b'], records)).toMatchObject({
    passed: 1,
    total: 2,
    unrecorded: 1,
    allPassed: false,
  })
  expect([['a'], []].map((cases) => summariseEvaluations(cases, records).allPassed)).toEqual([true, false])
})

test('a batch takes the platform’s employees that are behind, unless a pin holds them elsewhere', () => {
  const behind = { managedBy: 'platform', version: 1 } as const
  const [pinned, held] = [
    { ...behind, pinnedVersion: 3 },
    { ...behind, pinnedVersion: 1 },
  ]
  const all = [behind, pinned, held, { ...behind, version: 3 }, { ...held, managedBy: 'customer' } as const]
  expect([batchUpgradeCandidates(all, 3), pinnedElsewhereEmployees(all, 3)]).toEqual([[behind, pinned], [held]])
})

test('a figure that is missing is not shown as zero', () => {
  expect([null, 0, 0.5, 2 / 3].map(formatPercent)).toEqual(['—', '0%', '50%', '66.7%'])
  expect([null, 59_400, 59_600].map(formatRunDuration)).toEqual(['—', '59 秒', '1.0 分'])
  const costs = [0, 1].map((unmeasuredRuns) =>
    formatAvgRunCost({ avgCostUsd: null, costEstimated: false, unmeasuredRuns }),
  )
  expect(costs).toEqual(['—', '未计量'])
})
