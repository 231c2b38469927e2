import { meApi } from './account/me'
import { budgetsApi } from './billing/budgets'
import { creditsApi } from './billing/credits'
import { groupsApi } from './chat/groups'
import { dashboardApi } from './company/dashboard'
import { featuresApi } from './company/features'
import { orgApi } from './company/org'
import { oversightApi } from './company/oversight'
import { aiWorkspacesApi } from './computers/ai-workspaces'
import { desktopsApi } from './computers/desktops'
import { terminalsApi } from './computers/terminals'
import { agentAccessApi } from './employees/agent-access'
import { employeePoliciesApi } from './employees/employee-policies'
import { employeesApi } from './employees/employees'
import { memoriesApi } from './employees/memories'
import { selfServeApi } from './employees/self-serve'
import { approvalsApi } from './inbox/approvals'
import { connectionsApi } from './inbox/connections'
import { credentialHandoffsApi } from './inbox/credential-handoffs'
import { todoApi } from './inbox/todo'
import { webLoginsApi } from './inbox/web-logins'
import { assetsApi } from './knowledge/assets'
import { documentSettingsApi } from './knowledge/documents'
import { knowledgeApi } from './knowledge/knowledge'
import { knowledgeCardsApi } from './knowledge/knowledge-cards'
import { workMethodsApi } from './knowledge/work-methods'
import { liveVoicesApi } from './live/live-voices'
import { projectPagesApi } from './work/projects'
import { workItemsApi } from './work/work-items'

/**
 * The product's own operations, nearly all under "/kovra". A table loads as a whole, so what stands on the way to the
 * first message takes its own family instead (`groupsApi`, `todoApi`).
 */
export const extendedApi = {
  ...agentAccessApi,
  ...aiWorkspacesApi,
  ...approvalsApi,
  ...assetsApi,
  ...budgetsApi,
  ...connectionsApi,
  ...credentialHandoffsApi,
  ...creditsApi,
  ...dashboardApi,
  ...desktopsApi,
  ...documentSettingsApi,
  ...employeePoliciesApi,
  ...employeesApi,
  ...featuresApi,
  ...groupsApi,
  ...knowledgeApi,
  ...knowledgeCardsApi,
  ...liveVoicesApi,
  ...meApi,
  ...memoriesApi,
  ...orgApi,
  ...oversightApi,
  ...projectPagesApi,
  ...selfServeApi,
  ...terminalsApi,
  ...todoApi,
  ...webLoginsApi,
  ...workItemsApi,
  ...workMethodsApi,
}
