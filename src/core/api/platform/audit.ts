import type { Iso } from '../common'

export interface PlatformAuditEvent {
  id: string
  kind: string
  companyId?: string
  companyName?: string
  /** Absent for what the system did. */
  userId?: string
  userName?: string
  createdAt: Iso
  detail: Record<string, unknown>
  names?: Partial<Record<'agent' | 'from' | 'to' | 'approvedBy', string>>
}

export interface AuditEventPage {
  events: PlatformAuditEvent[]
  kinds: string[]
  nextBefore?: string
}
