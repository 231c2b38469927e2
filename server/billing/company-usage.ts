// The company's model calls. What is billed by the minute has a report of its own; together they are the wallet's use.
import type { AttributionDimension, UsageAttribution, UsageSummary } from '@/core/api/billing/credits'
import { lastDays } from '@/core/rules/billing/beijing-days'
import { sumOf } from '@/core/rules/lists'
import { isOneOf } from '@/core/rules/values'
import { invalid } from '../http/refusal'
import { asManager, type Call } from '../http/route'
import { modelCallsIn, usageOf } from './usage'

const ATTRIBUTIONS = ['department', 'project', 'agent', 'workItem'] as const
const FILTERS = {
  departmentId: 'departmentId',
  projectId: 'projectId',
  agentId: 'employeeId',
  workItemId: 'workItemId',
} as const

function modelCallsOf(call: Call) {
  const usual = lastDays(30)
  const filters = Object.entries(FILTERS).flatMap(([name, field]) => {
    const id = call.query(name)
    return id ? { field, id: id === '__none__' ? null : id } : []
  })
  const calls = modelCallsIn(call, call.company.id, call.query('from') ?? usual.from, call.query('to') ?? usual.to)
  return calls.filter((use) => filters.every(({ field, id }) => use[field] === id))
}

function labelOf({ db }: Call, by: AttributionDimension, id: string): UsageAttribution['labels'][string] | undefined {
  if (by === 'workItem') {
    const item = db.workItems.get(id)
    return item && { name: item.title, status: item.status, projectName: db.projects.get(item.projectId)?.name }
  }
  if (by === 'agent') {
    const employee = db.employees.get(id)
    return employee && { name: employee.name, inactive: Boolean(employee.departedAt) }
  }
  const name = (by === 'project' ? db.projects : db.departments).get(id)?.name
  return name ? { name, inactive: Boolean(db.departments.get(id)?.archivedAt) } : undefined
}

export const companyUsageRoutes = [
  asManager('GET /kovra/usage/summary', (call): UsageSummary => {
    const asked = call.query('groupBy')?.split(',') ?? []
    const groupBy = ([...ATTRIBUTIONS, 'day', 'usageCategory'] as const).filter((name) => asked.includes(name))
    const calls = modelCallsOf(call)
    const cached = sumOf(calls, ({ tokens }) => tokens?.cachedInput ?? 0)
    const input = cached + sumOf(calls, ({ tokens }) => tokens?.input ?? 0)
    return {
      rows: usageOf(calls, groupBy),
      cacheHitPercent: input ? Math.round((cached / input) * 100) : null,
      timeZone: 'Asia/Shanghai',
    }
  }),

  asManager('GET /kovra/usage/attribution', (call): UsageAttribution => {
    const by = call.query('by')
    if (!isOneOf(ATTRIBUTIONS, by)) throw invalid(`by must be one of ${ATTRIBUTIONS.join(', ')}`)
    const rows = usageOf(modelCallsOf(call), [by])
    const labels = rows.flatMap(({ group: { [by]: id } }) => {
      const label = id && labelOf(call, by, id)
      return label ? [[id, label]] : []
    })
    return { rows, labels: Object.fromEntries(labels) }
  }),
]
