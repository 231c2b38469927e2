import { http } from '../../transport/http'
import { API_BASE } from '../../transport/origin'
import type { Done, Open } from '../common'
import { del, formQuery, get, post, postOnce } from '../request'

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

interface AppleIdentity {
  identityToken: string
  name?: string | null
  inviteToken?: string | null
}

export interface PushDevice {
  platform: 'ios' | 'android'
  token: string
}

export const accountApi = {
  health: () => get<object>('/health'),
  me: () => get<User>('/me'),
  getQuota: () => get<object>('/me/quota'),
  deleteAccount: () => del('/me/account'),

  authMe: () => get<Me>('/auth/me'),
  authProviders: () => get<object>('/auth/providers'),
  authStartUrl: (provider: string, { returnUrl, inviteToken }: { returnUrl?: string; inviteToken?: string } = {}) =>
    `${API_BASE}/auth/start/${provider}${formQuery({ return: returnUrl, invite: inviteToken })}`,
  authAppleNative: ({ identityToken, name = null, inviteToken = null }: AppleIdentity) =>
    post<SignIn>('/auth/apple/native', { identityToken, name, inviteToken }),
  /** Outlives the page, which may reload before a slow server has answered. */
  authLogout: () => http<Done>('/auth/logout', { method: 'POST', keepalive: true }),

  kovraRequestLoginCode: ({ email, locale = null }: { email: string; locale?: string | null }) =>
    post('/kovra/auth/code/request', { email, locale }),
  kovraVerifyLoginCode: ({ email, code }: { email: string; code: string }) =>
    postOnce<SignIn>('/kovra/auth/code/verify', { email, code }),
  kovraRedeemLoginLink: ({ email, credential }: { email: string; credential: string }) =>
    postOnce<SignIn>('/kovra/auth/link', { email, credential }),

  registerPushDevice: (device: PushDevice) => post('/push/register', device),
  unregisterPushDevice: (device: Pick<PushDevice, 'token'>) => post('/push/unregister', device),
}

export const accountDeletionApi = {
  status: () => get<AccountDeletion>('/kovra/me/account-deletion'),
  sendCode: (locale: string) => post('/kovra/me/account-deletion/code', { locale }),
  request: (code: string) => post('/kovra/me/account-deletion', { code, confirmed: true }),
}
