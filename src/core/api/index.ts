import { accountApi } from './account'
import { agentAccessApi } from './agent-access'
import { agentsApi } from './agents'
import { aiWorkspacesApi } from './ai-workspaces'
import { approvalsApi } from './approvals'
import { assetsApi } from './assets'
import { boardsApi } from './boards'
import { budgetsApi } from './budgets'
import { calendarApi } from './calendar'
import { companiesApi } from './companies'
import { computersApi } from './computers'
import { connectionsApi } from './connections'
import { conveneApi } from './convene'
import { conversationsApi } from './conversations'
import { credentialHandoffsApi } from './credential-handoffs'
import { creditsApi } from './credits'
import { dashboardApi } from './dashboard'
import { desktopsApi } from './desktops'
import { documentSettingsApi, documentsApi } from './documents'
import { emailApi } from './email'
import { employeePoliciesApi } from './employee-policies'
import { employeesApi } from './employees'
import { featuresApi } from './features'
import { groupsApi } from './groups'
import { knowledgeApi } from './knowledge'
import { knowledgeCardsApi } from './knowledge-cards'
import { liveVoicesApi } from './live-voices'
import { meApi, preferencesApi } from './me'
import { memoriesApi } from './memories'
import { messagesApi } from './messages'
import { observabilityApi } from './observability'
import { orgApi } from './org'
import { oversightApi } from './oversight'
import { participantsApi } from './participants'
import { projectPagesApi, projectsApi } from './projects'
import { searchApi } from './search'
import { selfServeApi } from './self-serve'
import { shippingApi } from './shipping'
import { terminalsApi } from './terminals'
import { todoApi } from './todo'
import { uploadsApi } from './uploads'
import { webLoginsApi } from './web-logins'
import { whispersApi } from './whispers'
import { workItemsApi } from './work-items'
import { workMethodsApi } from './work-methods'

/** The operations that stand directly under the REST base. */
export const api = {
  ...accountApi,
  ...agentsApi,
  ...boardsApi,
  ...calendarApi,
  ...companiesApi,
  ...computersApi,
  ...conveneApi,
  ...conversationsApi,
  ...documentsApi,
  ...emailApi,
  ...messagesApi,
  ...observabilityApi,
  ...participantsApi,
  ...preferencesApi,
  ...projectsApi,
  ...searchApi,
  ...shippingApi,
  ...uploadsApi,
  ...whispersApi,
}

/** The product's own operations, nearly all under "/kovra". */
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
