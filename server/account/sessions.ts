import type { App } from '../app'
import { hashOf, newSecret } from '../ids'
import { DAY, fromNow, hasPassed } from '../time'
import type { SessionRecord } from './records'

export function openSession({ db }: App, userId: string): string {
  const token = newSecret()
  db.sessions.remove(db.sessions.by('user', userId).filter((session) => hasPassed(session.expiresAt)))
  db.sessions.put({ id: hashOf(token), userId, expiresAt: fromNow(90 * DAY) })
  return token
}

export function endSessions({ db, hub }: App, sessions: readonly SessionRecord[]): void {
  for (const session of sessions) hub.disconnect(session.id)
  db.sessions.remove(sessions)
}
