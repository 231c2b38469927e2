import { accountApi } from './account'
import { agentsApi } from './agents'
import { approvalsApi } from './approvals'
import { boardsApi } from './boards'
import { budgetsApi } from './budgets'
import { calendarApi } from './calendar'
import { companiesApi } from './companies'
import { computersApi } from './computers'
import { conveneApi } from './convene'
import { conversationsApi } from './conversations'
import { creditsApi } from './credits'
import { dashboardApi } from './dashboard'
import { documentSettingsApi, documentsApi } from './documents'
import { emailApi } from './email'
import { featuresApi } from './features'
import { groupsApi } from './groups'
import { meApi, preferencesApi } from './me'
import { messagesApi } from './messages'
import { observabilityApi } from './observability'
import { participantsApi } from './participants'
import { projectPagesApi, projectsApi } from './projects'
import { searchApi } from './search'
import { shippingApi } from './shipping'
import { todoApi } from './todo'
import { uploadsApi } from './uploads'
import { whispersApi } from './whispers'
import { workItemsApi } from './work-items'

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
  ...approvalsApi,
  ...budgetsApi,
  ...creditsApi,
  ...dashboardApi,
  ...documentSettingsApi,
  ...featuresApi,
  ...groupsApi,
  ...meApi,
  ...projectPagesApi,
  ...todoApi,
  ...workItemsApi,
}
