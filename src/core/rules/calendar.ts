import { isOneOf } from './values'

const STATUSES = ['active', 'paused', 'done', 'cancelled'] as const

export const calendarStatusKey = (status: string) =>
  isOneOf(STATUSES, status) ? (`calendarStatus.${status}` as const) : undefined
