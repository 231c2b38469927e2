import type { CalendarDispatch } from '@/core/api/work/calendar'
import { nextEventOccurrence } from '@/core/rules/calendar/occurrences'
import type { App } from '../app'
import { mayUse } from '../company/access'
import { employeeOf, isParticipant } from '../company/participants'
import { wakeEmployee } from '../employees/turns'
import { memberOf, membersOf } from '../http/membership'
import { isReadOnly } from '../messaging/access'
import { directChat, postMessage, systemRow } from '../messaging/post'
import { MINUTE, now } from '../time'
import type { EventRecord } from './records'

/** Who may see an event; none stands for everyone. */
export function viewersOf(
  app: App,
  { isPrivate, companyId, createdBy, assigneeId }: EventRecord,
): string[] | undefined {
  if (!isPrivate) return undefined
  const owners = app.db.employees.get(assigneeId)
    ? membersOf(app, companyId).filter(({ role }) => role === 'owner')
    : []
  return [createdBy, ...(assigneeId ? [assigneeId] : []), ...owners.map(({ userId }) => userId)]
}

export function announceEvent(app: App, event: EventRecord, kind: string): EventRecord {
  app.hub.emit(
    { companyId: event.companyId, members: viewersOf(app, event) },
    { type: 'calendar.changed', kind, eventId: event.id },
  )
  return event
}

const skipped = (error: string): CalendarDispatch => ({ status: 'skipped', error })

/** Acts with the creator's rights as they are now, not as they were when the task was made. */
export function dispatch(app: App, event: EventRecord): CalendarDispatch {
  const { id: eventId, title, companyId, createdBy, assigneeId, targetConversationId } = event
  const creator = memberOf(app, companyId, createdBy)
  const employee = employeeOf(app, companyId, assigneeId)
  if (event.kind !== 'agent_task') return skipped('This event is not a task')
  if (!creator || !assigneeId || !isParticipant(app, companyId, assigneeId))
    return skipped('Its creator or its assignee has left')
  if (employee && !mayUse(app, creator, employee)) return skipped('The employee is outside the creator’s scope')
  const target = targetConversationId
    ? app.db.conversations.get(targetConversationId)
    : directChat(app, companyId, createdBy, assigneeId)
  if (!target || isReadOnly(app, target) || ![createdBy, assigneeId].every((id) => target.members.includes(id))) {
    return skipped('Its conversation cannot be written to')
  }
  postMessage(app, target, systemRow(assigneeId, { kind: 'calendar_event', eventId, title }))
  if (employee) wakeEmployee(app, target, employee.id, event.agentPrompt ?? title, 'calendar')
  return { status: 'dispatched' }
}

function remind(app: App, event: EventRecord): void {
  const { id: eventId, companyId, title, reminderMinutesBefore: leadMinutes, reminderChannel: channel } = event
  const next = leadMinutes !== null && nextEventOccurrence(event, new Date(Date.now() - MINUTE))
  if (!next || next.getTime() - leadMinutes * MINUTE > Date.now() || next.toISOString() === event.remindedOf) return
  const occurrenceAt = next.toISOString()
  const people = [...new Set([event.createdBy, event.assigneeId])]
    .flatMap((id) => app.db.users.get(id) ?? [])
    .filter(({ id }) => memberOf(app, companyId, id))
  const recipientUserIds = people.map(({ id }) => id)
  app.db.events.update(event, { remindedOf: occurrenceAt })
  if (channel !== 'email') {
    app.hub.emit(
      { companyId, members: recipientUserIds },
      { type: 'calendar.reminder', eventId, title, occurrenceAt, leadMinutes, recipientUserIds },
    )
  }
  if (channel === 'email' || channel === 'both') {
    for (const { email } of people) app.outbox.send({ to: email, kind: 'reminder', subject: title, text: occurrenceAt })
  }
}

/** What fell due while the server was down fires once, however many occurrences it was. */
function fire(app: App, event: EventRecord): void {
  const handledUntil = Math.max(Date.parse(event.updatedAt), Date.parse(event.firedAt ?? event.updatedAt))
  const due = event.kind === 'agent_task' && nextEventOccurrence(event, new Date(handledUntil + 1))
  if (!due || due.getTime() > Date.now()) return
  const failedAt = dispatch(app, event).status === 'dispatched' ? undefined : now()
  const fired = app.db.events.update(event, { firedAt: now(), failedAt, status: event.recurrence ? 'active' : 'done' })
  announceEvent(app, fired, 'event.updated')
}

export function runCalendar(app: App): void {
  for (const event of app.db.events.all()) {
    remind(app, event)
    fire(app, event)
  }
}
