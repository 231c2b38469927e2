import type { PresenceStatus } from '@/core/api/company/participants'
import type { EmployeeRecord } from '../employees/records'
import { companiesOf } from '../http/membership'
import type { Tables } from '../store/tables'
import { now, SECOND } from '../time'
import { type Connection, everyoneIn, type Hub } from './hub'

const AWAY_AFTER_MS = 90 * SECOND

export const isBusy = (status: PresenceStatus) => status !== 'avail' && status !== 'resting'

/** Who is there right now. Nothing of it is stored. */
export class Presence {
  private readonly statuses = new Map<string, PresenceStatus>()
  private readonly lastInFront = new WeakMap<Connection, number>()

  constructor(
    private readonly db: Tables,
    private readonly hub: Hub,
  ) {}

  statusOf(participantId: string): PresenceStatus | undefined {
    return this.statuses.get(participantId)
  }

  /** In a window of any company, unless one is named. */
  isInFront(userId: string, companyId?: string): boolean {
    const since = Date.now() - AWAY_AFTER_MS
    return this.hub.windowsOf(userId, companyId).some((each) => (this.lastInFront.get(each) ?? 0) > since)
  }

  report(connection: Connection, foreground: boolean): void {
    this.lastInFront.set(connection, foreground ? Date.now() : 0)
    this.review(connection.userId)
  }

  setEmployee({ id, companyId }: EmployeeRecord, status: PresenceStatus): void {
    this.statuses.set(id, status)
    this.announce(companyId, id, status)
  }

  /** Clients forget a busy status that isn't repeated within 90 seconds. */
  renew(): void {
    for (const { id, companyId, usualStatus } of this.db.employees.all()) {
      const status = this.statuses.get(id) ?? usualStatus
      if (isBusy(status)) this.announce(companyId, id, status)
    }
    for (const { userId } of this.hub.connections) if (this.statuses.has(userId)) this.review(userId)
  }

  private review(userId: string): void {
    const status = this.isInFront(userId) ? 'avail' : 'resting'
    if (this.statuses.get(userId) === status) return
    this.statuses.set(userId, status)
    for (const company of companiesOf({ db: this.db }, userId)) this.announce(company.id, userId, status)
  }

  private announce(companyId: string, participantId: string, status: PresenceStatus): void {
    this.hub.emit(everyoneIn({ companyId }), {
      type: 'participants.status',
      participantId,
      status,
      statusUpdatedAt: now(),
    })
  }
}
