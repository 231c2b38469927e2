import { agentAccessApi } from './agent-access'
import { aiWorkspacesApi } from './ai-workspaces'
import { approvalsApi } from './approvals'
import { assetsApi } from './assets'
import { budgetsApi } from './budgets'
import { connectionsApi } from './connections'
import { credentialHandoffsApi } from './credential-handoffs'
import { creditsApi } from './credits'
import { dashboardApi } from './dashboard'
import { desktopsApi } from './desktops'
import { documentSettingsApi } from './documents'
import { employeePoliciesApi } from './employee-policies'
import { employeesApi } from './employees'
import { featuresApi } from './features'
import { groupsApi } from './groups'
import { knowledgeApi } from './knowledge'
import { knowledgeCardsApi } from './knowledge-cards'
import { liveVoicesApi } from './live-voices'
import { meApi } from './me'
import { memoriesApi } from './memories'
import { orgApi } from './org'
import { oversightApi } from './oversight'
import { projectPagesApi } from './projects'
import { selfServeApi } from './self-serve'
import { terminalsApi } from './terminals'
import { todoApi } from './todo'
import { webLoginsApi } from './web-logins'
import { workItemsApi } from './work-items'
import { workMethodsApi } from './work-methods'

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
