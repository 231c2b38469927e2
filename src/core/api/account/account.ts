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

export const health = () => get<object>('/health')
export const me = () => get<User>('/me')
export const getQuota = () => get<object>('/me/quota')
export const deleteAccount = () => del('/me/account')
export const authMe = () => get<Me>('/auth/me')
export const authProviders = () => get<object>('/auth/providers')
export const authStartUrl = (
  provider: string,
  { returnUrl, inviteToken }: { returnUrl?: string; inviteToken?: string } = {},
) => `${API_BASE}/auth/start/${provider}${formQuery({ return: returnUrl, invite: inviteToken })}`
export const authAppleNative = ({ identityToken, name = null, inviteToken = null }: AppleIdentity) =>
  post<SignIn>('/auth/apple/native', { identityToken, name, inviteToken })
/** Outlives the page, which may reload before a slow server has answered. */
export const authLogout = () => http<Done>('/auth/logout', { method: 'POST', keepalive: true })
export const kovraRequestLoginCode = ({ email, locale = null }: { email: string; locale?: string | null }) =>
  post('/kovra/auth/code/request', { email, locale })
export const kovraVerifyLoginCode = ({ email, code }: { email: string; code: string }) =>
  postOnce<SignIn>('/kovra/auth/code/verify', { email, code })
export const kovraRedeemLoginLink = ({ email, credential }: { email: string; credential: string }) =>
  postOnce<SignIn>('/kovra/auth/link', { email, credential })
export const registerPushDevice = (device: PushDevice) => post('/push/register', device)
export const unregisterPushDevice = (device: Pick<PushDevice, 'token'>) => post('/push/unregister', device)

export const accountDeletionApi = {
  status: () => get<AccountDeletion>('/kovra/me/account-deletion'),
  sendCode: (locale: string) => post('/kovra/me/account-deletion/code', { locale }),
  request: (code: string) => post('/kovra/me/account-deletion', { code, confirmed: true }),
}
