import type { App } from '../app'
import { charge } from '../billing/ledger'
import { endRun, startRun } from '../employees/runs'
import { found } from '../http/refusal'
import { addEmployees, addMembers, addUser, contract } from '../seed/cast'
import { addChats } from '../seed/chat'
import { companies, employees, people } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'

const ASSISTING = [
  'agenda',
  'completion-verify',
  'steer-summary',
  'memory-embedding',
  'memory-tidy',
  'knowledge-rerank',
]

/** The small calls around an employee's work. They are on the house, so they change no balance. */
function history(app: App): void {
  for (let day = 8; day < 30; day++) {
    for (const [index, purpose] of ASSISTING.entries()) {
      const size = 2000 * (2 + ((day * 7 + index * 3) % 9))
      const tokens = { input: size, cachedInput: size * (index % 4), output: size / 20 }
      const spender = { companyId: companies.songjian, employeeId: employees.writer.id, at: at(`${day}d 15:00`) }
      charge(app, {
        ...spender,
        kind: 'model',
        category: 'collab_assist',
        purpose,
        model: 'kovra-lite',
        status: 'ok',
        tokens,
        latencyMs: size / 10,
      })
    }
  }
}

/** The operators' own company, with a registered project whose last round of tests is over. */
function crowd(app: App): void {
  const { db } = app
  const { internal: companyId } = companies
  const [projectId, agentId, tester] = ['p-regression', 'agent-regression', people.tester]
  const plan = {
    flagOverrides: { kovra_test_data_cleanup: true },
    entitlement: contract(4, 2),
    policies: {},
    platformProvisioning: true,
    presignsUploads: true,
  }
  db.companies.put({
    id: companyId,
    name: '珂沃内测',
    slug: companyId,
    language: 'zh-CN',
    createdAt: at('100d 9:00'),
    ...plan,
  })
  addUser(app, tester, '#3E6D94', { operator: true })
  addMembers(app, companyId, [[tester, 'owner', '测试', '100d 9:00']])
  addEmployees(app, companyId, [
    { id: agentId, name: '小测', role: '回归测试', bio: '只在测试项目里工作。', trade: 'books', avatarBg: '#66783F' },
  ])
  db.projects.put({
    ...found(db.projects.all()[0], 'Project'),
    id: projectId,
    companyId,
    name: '回归测试',
    description: '每轮发布前的固定用例。',
    members: [],
    restricted: false,
  })
  db.testScopes.put({ id: projectId, companyId, agentIds: [agentId] })

  const round = (number: number) => ({
    id: `c-round-${number}`,
    title: `第 ${number} 轮回归`,
    projectId,
    members: [tester.id, agentId],
  })
  addChats(app, companyId, [
    {
      ...round(1),
      archived: { at: at('9d 18:00'), by: tester.id },
      lines: [
        ['10d 10:00', tester.id, '核对用例 1 的三笔订单。'],
        ['10d 10:01', agentId, '三笔都对得上。'],
      ],
    },
    { ...round(2), lines: [['1d 10:00', tester.id, '第二轮明天开始。']] },
  ])
  const when = at('10d 10:00')
  const run = startRun(app, found(db.employees.get(agentId), 'Employee'), {
    cause: 'message',
    conversationId: 'c-round-1',
    at: when,
    steps: [{ at: when, kind: 'input', title: tester.name, text: '核对用例 1 的三笔订单。' }],
  })
  endRun(app, run, { status: 'completed', at: at('10d 10:01') })
}

export const examples: Examples = { history, crowd }
