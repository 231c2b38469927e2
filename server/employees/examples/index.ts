import { HIRE_SUMMARY_PREFIX } from '@/core/rules/inbox/approvals'
import type { App } from '../../app'
import { pairId } from '../../ids'
import { postApprovalCard } from '../../inbox/approval-cards'
import { askApproval } from '../../inbox/approvals'
import { directChat } from '../../messaging/post'
import { companies, computers } from '../../seed/handles'
import type { Examples } from '../../seed/layers'
import { at } from '../../seed/moment'
import type { EmployeePolicies, MigrationRecord } from '../records'
import { addEnglishMemories, addMemories, addUntidyMemories, exampleEmployee } from './memories'
import { addTraces } from './traces'
import { addEnglishWorkMethods, addWorkMethods } from './work-methods'

function setPolicies(app: App, policies: Record<string, EmployeePolicies>): void {
  for (const [id, own] of Object.entries(policies))
    app.db.employees.update({ id }, { policies: { ...exampleEmployee(app, id).policies, ...own } })
}

function addSettings(app: App): void {
  setPolicies(app, {
    yan: {
      emailPrefix: 'yan',
      sessions: { maxParallelSessions: 2, maxActiveWorkItems: 6, priorityPolicy: 'priority' },
    },
    mei: { emailPrefix: 'care' },
    qing: { egress: 'kovra_only' },
    ledger: { egress: 'kovra_only' },
    zhu: { sessions: { maxParallelSessions: 3 } },
  })
  const { id: employeeId, companyId } = exampleEmployee(app, 'yan')
  const skills = {
    'skills/shop-pages/channels.yaml': 'shop:\n  titleLength: 30\nmini-program:\n  titleLength: 20\n',
    'skills/shop-pages/count.ts': 'export const count = (text: string) => [...text].length\n',
    'skills/shop-pages/NOTES': '',
  }
  for (const [path, body] of Object.entries(skills))
    app.db.skills.put({
      id: pairId(employeeId, path),
      companyId,
      employeeId,
      path,
      body,
      origin: 'own',
      updatedAt: at('20d 10:00'),
    })
}

function addPastMove(
  app: App,
  employeeId: string,
  move: Omit<MigrationRecord, 'id' | 'companyId' | 'employeeId' | 'entry' | 'updatedAt'>,
): void {
  const { companyId } = exampleEmployee(app, employeeId)
  const times = { updatedAt: at('1h'), finishedAt: at('1h') }
  app.db.migrations.put({ id: `cm-${employeeId}`, companyId, employeeId, entry: 'ui', ...times, ...move })
}

/** One move that is over, and what the steward asks leave for. */
function addMoves(app: App): void {
  const companyId = companies.songjian
  addPastMove(app, 'you', {
    status: 'completed',
    requestedBy: 'lin',
    sourceComputerId: computers.spare,
    targetComputerId: computers.kiln,
    progress: { fileCount: 214, plainBytes: 86e6, partCount: 11, partsUploaded: 11, partsDownloaded: 11 },
  })
  const asked = { companyId, requesterId: 'guan', adminOnly: true, createdAt: at('40m') }
  const offer = { name: '小满', role: '排窑助理', jobDescription: '每周五按订单排好下周的窑次，缺坯时提醒窑房。' }
  const hire = askApproval(app, 'agent_hire', {
    ...asked,
    agentId: 'guan',
    summary: `${HIRE_SUMMARY_PREFIX}\n${offer.name}，${offer.role}：${offer.jobDescription}`,
    subject: { computerId: computers.desk, offer },
  })
  const move = askApproval(app, 'agent_move', {
    ...asked,
    agentId: 'you',
    summary: '窑房记录机的磁盘快满了，想把阿釉搬到运营工作台。',
    subject: { fromId: computers.kiln, toId: computers.desk, migrate: true },
  })
  const chat = directChat(app, companyId, 'lin', 'guan')
  postApprovalCard(app, hire, chat, { authorId: 'guan', body: '排窑每周都要顾师傅手算，建议添一位助理。' })
  postApprovalCard(app, move, chat, { authorId: 'guan', body: '另外，窑房记录机的磁盘快满了。' })
}

export const examples: Examples = {
  base(app) {
    addMemories(app)
    addWorkMethods(app)
    addSettings(app)
  },
  harbor(app) {
    addEnglishMemories(app)
    addEnglishWorkMethods(app)
    setPolicies(app, { juniper: { emailPrefix: 'juniper', sessions: { maxParallelSessions: 2 } } })
    addPastMove(app, 'juniper', {
      status: 'failed',
      errorCode: 'target_offline_timeout',
      requestedBy: 'maya',
      sourceComputerId: 'pc-harbor-office',
      targetComputerId: 'pc-harbor-roastery',
      progress: { fileCount: 38, plainBytes: 4.1e6, partCount: 1, partsUploaded: 0, partsDownloaded: 0 },
    })
  },
  crowd(app) {
    addTraces(app)
    addMoves(app)
    addUntidyMemories(app)
  },
}
