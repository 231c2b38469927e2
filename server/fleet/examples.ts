import type { DetectedEngine } from '@/core/api/computers/computers'
import { missingRequiredParams } from '@/core/rules/platform/blueprint-versions'
import type { App } from '../app'
import { platformEngine } from '../computers/platform-engine'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { membersOf } from '../http/membership'
import { found } from '../http/refusal'
import { pairId } from '../ids'
import { addEmployees, type Hire, madeFrom } from '../seed/cast'
import { addComputers } from '../seed/computers'
import { blueprints, companies, employees } from '../seed/handles'
import type { Examples } from '../seed/layers'
import { at } from '../seed/moment'
import { contentOf, skillAt, writeSkill } from './template-content'

const pinnable: DetectedEngine = {
  id: 'claude',
  modelCatalog: {
    trustedModels: true,
    supportsEmployeeModelPins: true,
    supportsReasoningEffort: true,
    models: [
      { id: 'opus', label: 'Opus', reasoningEfforts: ['low', 'medium', 'high', 'max'] },
      { id: 'standard', label: 'Standard', reasoningEfforts: ['low', 'high'] },
    ],
  },
}

/** One on a model of the company's choice, and two whose pin is not in effect. */
function crowd(app: App): void {
  const companyId = companies.lab
  const company = found(app.db.companies.get(companyId), 'Company')
  app.db.companies.update(company, { policies: { ...company.policies, engines: ['claude'] } })
  addComputers(app, companyId, [
    { id: 'pc-lab-books', name: '账房电脑', engines: [platformEngine, pinnable] },
    { id: 'pc-lab-away', name: '出差笔记本', offlineSince: at('6h'), engines: [platformEngine, pinnable] },
    { id: 'pc-lab-old', name: '旧账房电脑', daemonVersion: '1.0.58', engines: [platformEngine, { id: 'claude' }] },
  ])
  const bookkeeper = (id: string, name: string, computerId: string, pinned: boolean): Hire => ({
    id,
    name,
    role: '账务核对',
    bio: '核对原料的采购与到账。',
    trade: 'books',
    avatarBg: '#3E6D94',
    managedBy: 'platform',
    blueprint: madeFrom(blueprints.bookkeeper, 3),
    modelPin: pinned ? { model: 'opus', reasoningEffort: 'high' } : undefined,
    config: { computerId, engine: 'claude', providerProfile: null, model: 'opus', tools: ['bash', 'memory'] },
  })
  addEmployees(app, companyId, [
    bookkeeper('lab-own-model', '算盘', 'pc-lab-books', false),
    bookkeeper('lab-old-runtime', '旧账', 'pc-lab-old', true),
    bookkeeper('lab-offline-pin', '远账', 'pc-lab-away', true),
  ])
  app.db.employees.update(employees.care, {
    tokens: { gateway: { foreignSourceAt: at('3h'), lastIp: '203.0.113.24' } },
  })
}

/** Gives an employee the parameters and files that a delivery would have given it. */
function furnish(app: App, employee: EmployeeRecord): void {
  const template = templateOf(app, employee)
  if (!template || !employee.blueprint) return
  const params = { ...employee.blueprint.params }
  for (const { name, kind } of missingRequiredParams(template, params))
    params[name] = kind === 'members' ? (membersOf(app, employee.companyId)[0]?.userId ?? '') : '网店后台'
  const { systemPrompt, files } = contentOf(app, template, params)
  const config = { ...employee.config, ...(employee.managedBy === 'platform' && { systemPrompt }) }
  app.db.employees.update(employee, { blueprint: { ...employee.blueprint, params }, config })
  for (const [path, body] of files) writeSkill(app, employee, path, body, 'template')
}

/** The bookkeeper has changed one file of its template, deleted one, and written one that the next version brings. */
function last(app: App): void {
  for (const employee of app.db.employees.all()) furnish(app, employee)
  const bookkeeper = found(app.db.employees.get(employees.bookkeeper.id), 'Employee')
  const reconcile = found(skillAt(app, bookkeeper, 'skills/reconcile/SKILL.md'), 'Skill')
  writeSkill(app, bookkeeper, reconcile.path, `${reconcile.body}4. 预售的定金和尾款算一笔。\n`, 'template')
  app.db.skills.remove({ id: pairId(bookkeeper.id, 'skills/refunds/SKILL.md') })
  writeSkill(app, bookkeeper, 'skills/invoices/SKILL.md', '# 开票\n\n1. 茶馆的订单每月合开一张。\n', 'own')
}

export const examples: Examples = { crowd, last }
