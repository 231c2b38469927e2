import type { App } from './app'
import type { Filling } from './hooks'
import type { Route } from './http/route'
import type { Job } from './jobs'
import type { SocketRoute } from './realtime/socket-route'
import type { Examples } from './seed/layers'
import type { Tables } from './store/tables'

/** What a folder adds to the server. Its `index.ts` exports one, and `features.ts` lists them. */
export interface Feature {
  routes?: Route[]
  socketRoutes?: SocketRoute<never>[]
  jobs?: Job[]
  /** What it gives to the hooks of lower features. */
  hooks?: Filling[]
  examples?: Examples
  /** Puts right what lost lines of the journal leave behind. It never removes what someone wrote. */
  repair?(db: Tables): void
  /** Runs at each start, once the records are there, and outside any write. */
  start?(app: App): void
  /** Ends what would outlive the server. Its timers and sockets end by themselves. */
  stop?(app: App): unknown
}
