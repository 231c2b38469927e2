import type { WebSocket } from 'ws'
import type { App } from '../app'
import type { Identity } from '../http/identity'

/** Who a ticket was issued to, and what for. */
export type Admission<Subject> = Identity & { subject: Subject }

/** A WebSocket carries no token, so it is opened at `path?ticket=…` with a ticket that a guarded route has issued. */
export interface SocketRoute<Subject> {
  path: '/ws' | `/api/${string}`
  open(app: App, socket: WebSocket, admission: Admission<Subject>, query: URLSearchParams): void
  /** Its tickets work until they end, rather than once. */
  reusable?: boolean
  /** A bad ticket is accepted and closed with this code, because a browser can't read the status of a refused upgrade. */
  refusalCode?: number
  /** Of one message, in bytes; 2 MiB unless given. */
  maxPayload?: number
}
