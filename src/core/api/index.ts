import { accountApi } from './account'
import { agentsApi } from './agents'
import { boardsApi } from './boards'
import { calendarApi } from './calendar'
import { companiesApi } from './companies'
import { computersApi } from './computers'
import { conveneApi } from './convene'
import { conversationsApi } from './conversations'
import { documentsApi } from './documents'
import { emailApi } from './email'
import { preferencesApi } from './me'
import { messagesApi } from './messages'
import { observabilityApi } from './observability'
import { participantsApi } from './participants'
import { projectsApi } from './projects'
import { searchApi } from './search'
import { shippingApi } from './shipping'
import { uploadsApi } from './uploads'
import { whispersApi } from './whispers'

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
