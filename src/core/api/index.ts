import { accountApi } from './account/account'
import { preferencesApi } from './account/me'
import { conversationsApi } from './chat/conversations'
import { emailApi } from './chat/email'
import { messagesApi } from './chat/messages'
import { searchApi } from './chat/search'
import { uploadsApi } from './chat/uploads'
import { whispersApi } from './chat/whispers'
import { companiesApi } from './company/companies'
import { participantsApi } from './company/participants'
import { computersApi } from './computers/computers'
import { agentsApi } from './employees/agents'
import { observabilityApi } from './employees/observability'
import { documentsApi } from './knowledge/documents'
import { conveneApi } from './live/convene'
import { boardsApi } from './work/boards'
import { calendarApi } from './work/calendar'
import { projectsApi } from './work/projects'
import { shippingApi } from './work/shipping'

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
