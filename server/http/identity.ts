import type { SessionRecord, UserRecord } from '../account/records'
import type { App } from '../app'
import type { Tables } from '../store/tables'
import { hasPassed } from '../time'

export interface Identity {
  user: UserRecord
  session: SessionRecord
}

export function identify({ db }: { db: Tables }, sessionId: string): Identity | undefined {
  const session = db.sessions.get(sessionId)
  const user = db.users.get(session?.userId)
  return session && !hasPassed(session.expiresAt) && user?.standing === 'active' ? { user, session } : undefined
}

export const userByEmail = ({ db }: App, email: string) => db.users.all().find((user) => user.email === email)
