import type { App } from '../app'
import { hashOf, newSecret } from '../ids'
import type { SessionRecord, UserRecord } from '../store/records'
import type { Tables } from '../store/tables'
import { DAY, fromNow, hasPassed } from '../time'

export interface Identity {
  user: UserRecord
  session: SessionRecord
}

export function openSession({ db }: App, userId: string): string {
  const token = newSecret()
  db.sessions.remove(db.sessions.by('user', userId).filter((session) => hasPassed(session.expiresAt)))
  db.sessions.put({ id: hashOf(token), userId, expiresAt: fromNow(90 * DAY) })
  return token
}

export function identify({ db }: { db: Tables }, sessionId: string): Identity | undefined {
  const session = db.sessions.get(sessionId)
  const user = db.users.get(session?.userId)
  return session && !hasPassed(session.expiresAt) && user?.standing === 'active' ? { user, session } : undefined
}

export function endSessions({ db, hub }: App, sessions: readonly SessionRecord[]): void {
  for (const session of sessions) hub.disconnect(session.id)
  db.sessions.remove(sessions)
}
