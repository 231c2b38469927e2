import type { Open } from './common'

export type CompanyRole = 'owner' | 'admin' | 'member'

/** `id` is also the person's participant id in every company. */
export interface User {
  id: string
  email: string
  name: string
  providers?: string[]
}

export interface CompanyMembership {
  id: string
  name: string
  slug: string
  role: CompanyRole
  tier?: string
}

export interface ServerCapabilities {
  invitationEmail: boolean
}

export interface Me {
  user: User
  companies: CompanyMembership[]
  activeCompanyId: string | null
  serverCapabilities: ServerCapabilities
}

export interface SignIn {
  token: string
  companyId?: string
}

export interface ClientPolicy {
  compatibility: { status: Open<'unsupported' | 'update_available'>; minimum?: string; latest?: string }
  client: { version?: string }
  downloadUrl?: string
  platformProvisioning: boolean
  desktopDownloads?: { macos?: string; windows?: string; linux?: string }
  desktopDownloadUrl?: string
}

export interface AccountDeletion {
  request: { id: string } | null
  ownedCompanies: { name: string }[]
}

export interface PushDevice {
  platform: 'ios' | 'android'
  token: string
}
