import type { Iso, Open, Repeatable } from '../common'
import { del, formQuery, get, patch, path, post, postOnce } from '../request'

export type RecurrenceFrequency = 'daily' | 'weekly' | 'monthly' | 'yearly'

export interface RecurrenceRule {
  freq: RecurrenceFrequency
  /** Missing means 1. */
  interval?: number
  /** Weekdays of the UTC date; 0 is Sunday. */
  byweekday?: number[]
  until?: Iso | null
  count?: number | null
}

export type CalendarEventStatus = 'active' | 'paused' | 'done' | 'cancelled'

export interface CalendarEventInput {
  title: string
  kind: 'agent_task' | 'personal'
  description: string | null
  assigneeId: string | null
  targetConversationId: string | null
  agentPrompt: string | null
  startAt: Iso
  endAt: Iso | null
  allDay: boolean
  recurrence: RecurrenceRule | null
  reminderMinutesBefore: number | null
  reminderChannel: 'toast' | 'email' | 'both' | null
  isPrivate: boolean
}

export interface CalendarEvent extends CalendarEventInput {
  id: string
  status: CalendarEventStatus
  createdBy: string
  createdAt: Iso
  updatedAt: Iso
}

export type CalendarEventChanges = Partial<CalendarEventInput & Pick<CalendarEvent, 'status'>>

export interface CalendarDispatch {
  status: Open<'dispatched' | 'skipped'>
  error?: string
}

export interface OneEvent {
  event: CalendarEvent
}

export interface EventList {
  events: CalendarEvent[]
}

export const listCalendarEvents = ({ from, to }: { from?: Iso; to?: Iso } = {}) =>
  get<EventList>(`/calendar/events${formQuery({ from, to })}`)
export const getCalendarEvent = (id: string) => get<OneEvent>(path`/calendar/events/${id}`)
export const createCalendarEvent = (event: Repeatable<CalendarEventInput>) => post<OneEvent>('/calendar/events', event)
export const updateCalendarEvent = (id: string, changes: CalendarEventChanges) =>
  patch<OneEvent>(path`/calendar/events/${id}`, changes)
export const deleteCalendarEvent = (id: string) => del(path`/calendar/events/${id}`)
export const runCalendarEventNow = (id: string) => postOnce<CalendarDispatch>(path`/calendar/events/${id}/run-now`, {})
export const listCalendarDispatches = (id: string) =>
  get<{ dispatches: CalendarDispatch[] }>(path`/calendar/events/${id}/dispatches`)
