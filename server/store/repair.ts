import type { Tables } from './tables'

/** A message whose first line was lost comes back with a later one, at the end; the next would repeat a number. */
function reorderMessages({ conversations, messages }: Tables): void {
  for (const { id } of conversations.all()) {
    const stored = messages.by('conversation', id)
    const sorted = stored.toSorted((a, b) => a.sequence - b.sequence)
    if (sorted.every((message, index) => message === stored[index])) continue
    messages.remove(stored)
    for (const message of sorted) messages.put(message)
  }
}

/** Puts right what lost lines leave behind. It removes only what says nothing by itself, never what someone wrote. */
export function repair(db: Tables): void {
  reorderMessages(db)
  db.members.remove(db.members.all().filter(({ userId }) => !db.users.get(userId)))
  db.turns.remove(db.turns.all().filter(({ id, employeeId }) => db.messages.get(id) || !db.employees.get(employeeId)))
}
