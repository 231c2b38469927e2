import { hashOf, newSecret } from '../ids'
import type { Row } from '../store/table'
import { MINUTE } from '../time'
import type { SocketRoute } from './socket-route'

interface Ticket {
  path: string
  sessionId: string
  subject: unknown
  endsAt: number
}

/** Each opens one socket route, as one person, for one subject. They end with the process. */
export class Tickets {
  private readonly issued = new Map<string, Ticket>()

  issue<Subject>({ path }: SocketRoute<Subject>, session: Row, subject: NoInfer<Subject>, lifetimeMs = MINUTE): string {
    for (const [hash, { endsAt }] of this.issued) if (endsAt < Date.now()) this.issued.delete(hash)
    const ticket = newSecret()
    this.issued.set(hashOf(ticket), { path, sessionId: session.id, subject, endsAt: Date.now() + lifetimeMs })
    return ticket
  }

  redeem({ path, reusable }: SocketRoute<never>, ticket: string): Ticket | undefined {
    const issued = this.issued.get(hashOf(ticket))
    if (issued?.path !== path) return undefined
    if (!reusable) this.issued.delete(hashOf(ticket))
    return issued.endsAt >= Date.now() ? issued : undefined
  }
}
