import { expect, test } from 'vitest'
import { displayNameDraft, nameLooksLikeEmail, validateDisplayName } from './account/display-name'
import { isSameOrigin } from './addresses'
import { budgetPeriodLabel, parseBudgetThresholds } from './billing/budgets'
import { creditsExceed, isValidCredits } from './billing/credits'
import { departmentChoicesExcluding, flattenDepartmentTree } from './company/organisation'
import { buildAgentCommand } from './computers/pairing'
import { computerHelperState, hostRuntimeStatus } from './computers/this-computer'
import { INHERIT_ENGINE, initialEngineChoice } from './employees/engines'
import { nextEnabledIndex } from './option-lists'
import { dueDateState } from './work/boards'
import { runFailureKindKey, settableStatuses } from './work/work-items'

test.each([
  ['  ada   lovelace ', { name: 'ada lovelace', initial: 'A' }],
  ['ßa', { initial: 'S' }],
  ['👨‍👩‍👧'.repeat(40), { initial: '👨‍👩‍👧' }],
  ['名'.repeat(41), { reason: 'too_long' }],
  ['\u3000 ', { reason: 'empty' }],
  ['a\tb', { reason: 'invalid_characters' }],
  ['admin\u202E', { reason: 'invalid_characters' }],
])('the display name %j', (name, result) => expect(validateDisplayName(name)).toMatchObject(result))

test.each([
  ['   ', { canSave: false, problem: null, used: 0 }],
  [' Ada ', { canSave: false, problem: null, used: 3 }],
  ['Ada   👨‍👩‍👧', { canSave: true, used: 5 }],
  ['A\u200Bda', { canSave: false, problem: 'invalid_characters' }],
])('typing %j over the name Ada', (text, draft) => expect(displayNameDraft(text, 'Ada')).toMatchObject(draft))

test('only a name taken from the address is pointed out', () => {
  expect(['ADA@x.example', 'adam@x.example', 'adas'].map((email) => nameLooksLikeEmail('Ada', email))).toEqual([
    true,
    false,
    false,
  ])
})

test('the highlight skips disabled options and wraps around both ways', () => {
  const options = [{}, { disabled: true }, {}]
  expect([nextEnabledIndex(options, 0, 1), nextEnabledIndex(options, 2, 1), nextEnabledIndex(options, 0, -1)]).toEqual([
    2, 0, 2,
  ])
  expect(nextEnabledIndex([{ disabled: true }], -1, 1)).toBe(-1)
})

test('credits are compared exactly, beyond what a float holds', () => {
  expect(creditsExceed('10000000000.0000001', '10000000000')).toBe(true)
  expect(creditsExceed('1.5', '1.50')).toBe(false)
  expect(creditsExceed('1', null)).toBe(false)
  expect([' 12.5 ', '0.0000001', '0.0', '0.00000001', '1e3', '-1'].filter(isValidCredits)).toEqual([
    ' 12.5 ',
    '0.0000001',
  ])
})

test.each([
  ['100，80 080', [80, 100]],
  ['', []],
  ['0', null],
  ['101', null],
  ['1 2 3 4 5 6', null],
])('the thresholds %j', (text, percents) => expect(parseBudgetThresholds(text)).toEqual(percents))

test('a budget period ends the day before its end', () => {
  expect(budgetPeriodLabel({ key: 'm', start: '2024-02-01', end: '2024-03-01' }, 'all')).toBe('2024-02-01 ~ 2024-02-29')
  expect(budgetPeriodLabel({ key: 'm', start: '2024-02-01' }, 'all')).toBe('all')
})

test('the department tree survives orphans, archived parents and rings', () => {
  const department = (name: string, parentId?: string, archivedAt?: string) => ({
    id: name,
    name,
    parentId,
    archivedAt,
  })
  const all = [
    department('总部'),
    department('销售', '总部'),
    department('华北', '销售'),
    department('财务', '总部'),
    department('旧部', undefined, '2024-01-01'),
    department('仓库', '旧部'),
    department('甲', '乙'),
    department('乙', '甲'),
  ]
  expect(flattenDepartmentTree(all).map(({ depth, path }) => `${depth} ${path}`)).toEqual([
    '0 仓库',
    '0 总部',
    '1 总部 / 财务',
    '1 总部 / 销售',
    '2 总部 / 销售 / 华北',
  ])
  expect(departmentChoicesExcluding(all, '销售').map(({ id }) => id)).toEqual(['仓库', '总部', '财务'])
})

test('pausing is never a status to pick, and cancelling only without a control card', () => {
  expect(settableStatuses('running', ['paused', 'reviewing', 'running', 'cancelled'], true)).toEqual(['reviewing'])
  expect(settableStatuses('paused', ['ready', 'cancelled'], false)).toEqual(['cancelled'])
})

test('a code never finds what every object inherits', () => expect(runFailureKindKey('constructor')).toBeNull())

test.each([
  ['2025-03-01', 'doing', 'overdue'],
  ['2025-03-01', null, 'unclassified'],
  ['2025-03-01', 'done', 'date'],
  ['2025-03-05', 'todo', 'today'],
  ['2025-03-05', null, 'date'],
] as const)('a card due %s in a column of kind %s is %s', (due, kind, state) => {
  expect(dueDateState(due, kind, '2025-03-05')).toBe(state)
})

test.each([
  [{ engine: 'a' }, INHERIT_ENGINE],
  [{ engine: 'a', engineInherit: false }, 'a'],
  [{ engine: 'b' }, 'b'],
  [{ engine: 'gone', engineInherit: false }, INHERIT_ENGINE],
  [{ engine: 'a', providerProfile: 'kovra-managed' }, 'tvh'],
])('the editor starts %o at %s', (agent, choice) => {
  expect(initialEngineChoice(agent, { kind: 'local', availableEngines: ['a', 'b'] })).toBe(choice)
})

test.each([
  [{ consentRecorded: false }, true, 'installed', null],
  [{}, null, 'running', 'running'],
  [{ error: 'old' }, false, 'starting', 'starting'],
  [{ running: false, error: 'disk full' }, true, 'paused', 'error'],
  [{ running: false, error: 'disk full', autoUpdate: { state: 'updating' } }, true, 'paused', 'updating'],
] as const)('this computer with %o, online %s', (changes, online, state, runtime) => {
  const status = { supported: true, installed: true, paired: true, consentRecorded: true, running: true, ...changes }
  expect([computerHelperState({ status, online }), hostRuntimeStatus(state, status)]).toEqual([state, runtime])
})

test('no value can add a command to the pairing line', () => {
  expect(buildAgentCommand({ pair: 'KV-1', server: 'https://a.test:8', installService: true })).toBe(
    'kovra-agent agent computer --pair KV-1 --server https://a.test:8 --install-service',
  )
  expect(buildAgentCommand({ engine: "x'; rm ~" })).toBe(`kovra-agent agent computer --engine 'x'"'"'; rm ~'`)
})

test.each([
  ['https://a.test/x', 'https://a.test/y', true],
  ['https://a.test', 'https://a.test:8', false],
  ['/x', '/x', false],
  ['file:///a', 'data:,b', false],
])('%s and %s share an origin: %s', (a, b, same) => expect(isSameOrigin(a, b)).toBe(same))
