import type { Budget } from '@/core/api/billing/budgets'
import { BUDGET_SCOPES, parseBudgetThresholds } from '@/core/rules/billing/budgets'
import { creditsToUnits } from '@/core/rules/billing/credits'
import { isOneOf } from '@/core/rules/values'
import { audit } from '../company/audit'
import { departmentsHeadedBy, headsDepartment } from '../company/departments'
import { flagsOf } from '../company/flags'
import { isManager } from '../http/membership'
import { createOnce } from '../http/once'
import { conflict, forbidden, invalid, Refusal } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { newId } from '../ids'
import { announceInbox, endApproval } from '../inbox/approvals'
import { now } from '../time'
import { pendingIncrease, tellThresholds, toBudget } from './budgets'
import type { BudgetRecord } from './records'

type Terms = Pick<BudgetRecord, 'limit' | 'thresholds' | 'onExceed' | 'enabled'>

const notAllowed = () => forbidden('Budgets are not yours to see or change', 'budget_forbidden')
const notValid = () => invalid('Some of the budget’s settings are not valid', 'invalid_budget')

function managed(call: Call): BudgetRecord {
  if (!isManager(call.member)) throw notAllowed()
  const budget = call.db.budgets.get(call.param('id'))
  if (budget?.companyId !== call.company.id) throw new Refusal(404, 'Budget not found', 'budget_not_found')
  return budget
}

/** What the request leaves out stays as in `before`. */
function termsOf({ body }: Call, before: Terms): Terms {
  const limit = body.has('limitCredits') ? Number(creditsToUnits(body.rawText('limitCredits'))) : before.limit
  const thresholds = body.has('thresholds') ? parseBudgetThresholds(body.list('thresholds').join()) : before.thresholds
  const onExceed = body.fields.onExceed ?? before.onExceed
  if (limit <= 0 || !Number.isSafeInteger(limit) || !thresholds) throw notValid()
  if (!isOneOf(['block', 'approval'] as const, onExceed)) throw notValid()
  return { limit, thresholds, onExceed, enabled: body.flag('enabled', before.enabled) }
}

function scopeOf({ db, body, company }: Call): Pick<BudgetRecord, 'scopeType' | 'scopeId'> {
  const { scopeType } = body.fields
  if (!isOneOf(BUDGET_SCOPES, scopeType)) throw notValid()
  if (scopeType === 'company') return { scopeType, scopeId: null }
  const table = { department: db.departments, project: db.projects, agent: db.employees, work_item: db.workItems }
  const target = table[scopeType].get(body.optionalText('scopeId'))
  if (target?.companyId !== company.id) throw new Refusal(404, 'Its target was not found', 'budget_scope_not_found')
  return { scopeType, scopeId: target.id }
}

function record(call: Call, kind: string, { id: objectId, companyId, scopeType, scopeId }: BudgetRecord): void {
  audit(call, { kind, companyId, objectId, detail: { scopeType, scopeId }, forCompany: true })
  announceInbox(call, companyId)
}

function create(call: Call): BudgetRecord {
  const { id: companyId } = call.company
  const scope = scopeOf(call)
  const terms = termsOf(call, { limit: 0, thresholds: [80, 100], onExceed: 'block', enabled: true })
  const isTaken = call.db.budgets
    .by('company', companyId)
    .some(({ scopeType, scopeId }) => scopeType === scope.scopeType && scopeId === scope.scopeId)
  if (isTaken) throw conflict('This scope has a budget already', 'budget_exists')
  const blank = { id: newId('budget-'), companyId, createdAt: now(), increases: [], alerts: [] }
  const budget = call.db.budgets.put({ ...blank, ...scope, ...terms })
  if (budget.enabled) tellThresholds(call, budget)
  record(call, 'budget_created', budget)
  return budget
}

export const budgetRoutes = [
  inCompany('GET /kovra/budgets', (call): { budgets: Budget[]; canManage: boolean; approvalAvailable: boolean } => {
    const canManage = isManager(call.member)
    if (!canManage && departmentsHeadedBy(call, call.member).length === 0) throw notAllowed()
    const budgets = call.db.budgets
      .by('company', call.company.id)
      .filter(
        (each) => canManage || (each.scopeType === 'department' && headsDepartment(call, call.member, each.scopeId)),
      )
      .map((budget) => toBudget(call, budget))
    return { budgets, canManage, approvalAvailable: flagsOf(call, call.company.id).kovra_work_control }
  }),

  inCompany('POST /kovra/budgets', (call) => {
    if (!isManager(call.member)) throw notAllowed()
    createOnce(call, 'Budget', call.db.budgets, () => create(call))
  }),

  inCompany('PATCH /kovra/budgets/:id', (call) => {
    const before = managed(call)
    const budget = call.db.budgets.update(before, termsOf(call, before))
    if (budget.enabled) tellThresholds(call, budget)
    record(call, 'budget_updated', budget)
  }),

  inCompany('DELETE /kovra/budgets/:id', (call) => {
    const budget = managed(call)
    const request = pendingIncrease(call, budget)
    call.db.budgets.remove(budget)
    if (request) endApproval(call, request, 'cancelled')
    record(call, 'budget_deleted', budget)
  }),
]
