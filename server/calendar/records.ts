import type { Iso } from '@/core/api/common'
import type { CalendarEvent } from '@/core/api/work/calendar'
import { type OfCompany, ofCompany } from '../store/tables'

export interface EventRecord extends OfCompany, CalendarEvent {
  /** What has been dealt with, so that a restart neither repeats nor skips it. */
  remindedOf?: Iso
  firedAt?: Iso
  failedAt?: Iso
}

export const tables = () => ({
  events: ofCompany<EventRecord>(),
})

declare module '../store/tables' {
  interface Tables extends ReturnType<typeof tables> {}
}
