import { get, path, post } from '../request'

export type WebLoginStatus = 'pending' | 'active' | 'done' | 'cancelled' | 'expired'

/** An employee asks a person to sign it in to a web site. */
export interface WebLoginRequest {
  status: WebLoginStatus
  outcome: 'withdrawn' | 'superseded' | null
  needsDesktop: boolean
  canOpen: boolean
  openedBy: string | null
  finishedBy: string | null
  desktop: 'admin' | 'control' | 'none'
  computerId: string | null
  agentId: string
}

export const webLoginsApi = {
  webLogin: (id: string) => get<{ login: WebLoginRequest }>(path`/kovra/web-logins/${id}`),
  webLoginAskDesktop: (id: string) => post<{ login: WebLoginRequest }>(path`/kovra/web-logins/${id}/ask-desktop`, {}),
  /** The path of the session's socket, which holds its ticket. */
  webLoginSession: (id: string) => post<{ path: string }>(path`/kovra/web-logins/${id}/session`, {}),
}
