import type { Iso } from '@/core/api/common'
import type { WebLoginRequest } from '@/core/api/inbox/web-logins'
import { type OfCompany, ofCompany } from '../store/tables'

/** An employee waits to be signed in to a site. It is "active" only while a session is open, so that isn't stored. */
export interface WebLoginRecord extends OfCompany, Pick<WebLoginRequest, 'outcome' | 'needsDesktop' | 'finishedBy'> {
  status: 'pending' | 'done' | 'cancelled' | 'expired'
  agentId: string
  conversationId: string
  /** The message that is its card. */
  messageId: string | null
  origin: string
  title: string
  reason: string
  /** The site begins with a slider, which no form can relay. */
  slider: boolean
  createdAt: Iso
  expiresAt: Iso
}

export const tables = () => ({ webLogins: ofCompany<WebLoginRecord>() })
