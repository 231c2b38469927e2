import { unitsToCredits } from '@/core/rules/billing/credits'
import { headsDepartment } from '../company/departments'
import { leadsProject } from '../company/project-access'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { scopeNameOf, standingOf } from './budgets'
import type { BudgetRecord } from './records'

function answersFor(call: Call, { scopeType, scopeId }: BudgetRecord): boolean {
  const { db, member, user } = call
  if (isManager(member)) return true
  if (scopeType === 'work_item') return db.workItems.get(scopeId)?.ownerId === user.id
  if (scopeType === 'project') return leadsProject(call, member, scopeId)
  return headsDepartment(call, member, scopeType === 'agent' ? db.employees.get(scopeId)?.departmentId : scopeId)
}

/** One entry a budget, for the highest threshold told in this period. A raised limit may have put it out of reach again. */
export const budgetTodos = (call: Call) =>
  call.db.budgets
    .by('company', call.company.id)
    .filter((budget) => budget.enabled && budget.alerts.length > 0 && answersFor(call, budget))
    .flatMap((budget): TodoEntry[] => {
      const { alerts, used, limit, percent } = standingOf(call, budget)
      const [highest] = alerts
        .filter(({ threshold }) => threshold <= percent)
        .toSorted((a, b) => b.threshold - a.threshold)
      if (!highest) return []
      const { period, threshold, at: createdAt } = highest
      const ref = {
        scopeType: budget.scopeType,
        scopeName: scopeNameOf(call, budget),
        threshold,
        usedCredits: unitsToCredits(used),
        limitCredits: unitsToCredits(limit),
      }
      const key = pairId('budget', budget.id, period, String(threshold))
      return [{ key, kind: 'budget_alert', title: String(threshold), createdAt, dismissable: true, ref }]
    })
