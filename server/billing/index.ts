import type { CompanyWallet } from '@/core/api/billing/credits'
import type { Feature } from '../feature'
import { asManager } from '../http/route'
import { approvalEffect } from '../inbox/approvals'
import { todoSources } from '../inbox/todo'
import { walletIsEmpty } from '../messaging/views'
import { MINUTE } from '../time'
import { budgetTodos } from './budget-alerts'
import { budgetRoutes } from './budget-routes'
import { raiseBudget } from './budgets'
import { companyUsageRoutes } from './company-usage'
import { examples } from './examples'
import { grantRoutes } from './grants'
import { llmUsageRoutes } from './llm-usage'
import { reportRoutes } from './reports'
import { grantMonthlyPacks, isExhausted, walletOf } from './wallet'

export const billing: Feature = {
  routes: [
    ...budgetRoutes,
    ...companyUsageRoutes,
    ...grantRoutes,
    ...reportRoutes,
    ...llmUsageRoutes,
    asManager('GET /kovra/wallet', (call): { wallet: CompanyWallet } => ({ wallet: walletOf(call, call.company.id) })),
  ],
  hooks: [approvalEffect('budget', raiseBudget), todoSources.with(budgetTodos), walletIsEmpty.with(isExhausted)],
  examples,
  start(app) {
    const grant = () => app.store.write(() => grantMonthlyPacks(app))
    app.timers.every(MINUTE, grant)
    grant()
  },
}
