import type { ClientPolicy } from '../account/account'
import { get } from '../request'

export interface CompanyFeatures {
  role: string
  flags?: Record<string, boolean>
  /** The platform, not the company itself, provides its digital employees and computers. */
  platformProvisioning: boolean
}

export const features = () => get<CompanyFeatures>('/kovra/features')
export const clientPolicy = () => get<ClientPolicy>('/kovra/client-policy')
