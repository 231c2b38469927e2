import type { WEB_LOGIN_ENDED_KEYS } from '../../rules/inbox/web-logins'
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

export type WebLoginOutcome = keyof typeof WEB_LOGIN_ENDED_KEYS

/** Another way to sign in. */
export interface WebLoginSwitch {
  id: string
  label: string
}

export interface WebLoginField extends WebLoginSwitch {
  kind: 'text' | 'email' | 'password' | 'code' | 'captcha'
  /** A captcha's picture. */
  image?: string
}

export type WebLoginServerFrame =
  | { t: 'page'; url: string }
  | {
      t: 'form'
      step: number
      title: string
      fields: WebLoginField[]
      switches: WebLoginSwitch[]
      error?: string
      qr?: string
      sendCode?: string
    }
  | { t: 'qr'; step: number; image?: string }
  | { t: 'code_sent'; step: number; error?: string }
  | { t: 'ended'; outcome: WebLoginOutcome }

export type WebLoginClientFrame =
  | { t: 'fill' | 'send_code'; step: number; values: Record<string, string> }
  | { t: 'refresh'; step: number; field: string }
  | { t: 'switch'; step: number; to: string }
  | { t: 'web' | 'done' | 'cancel' }

export const webLogin = (id: string) => get<{ login: WebLoginRequest }>(path`/kovra/web-logins/${id}`)
export const webLoginAskDesktop = (id: string) =>
  post<{ login: WebLoginRequest }>(path`/kovra/web-logins/${id}/ask-desktop`, {})
/** The path of the session's socket, which holds its ticket. */
export const webLoginSession = (id: string) => post<{ path: string }>(path`/kovra/web-logins/${id}/session`, {})
