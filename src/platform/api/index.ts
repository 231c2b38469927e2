import { billingApi } from './billing'
import { companiesApi } from './companies'
import { computersApi } from './computers'
import { connectionsApi } from './connections'
import { employeesApi } from './employees'
import { templatesApi } from './templates'
import { voicesApi } from './voices'

export const PlatformAdminApi = {
  ...companiesApi,
  ...billingApi,
  ...employeesApi,
  ...computersApi,
  ...connectionsApi,
  ...templatesApi,
  ...voicesApi,
}
