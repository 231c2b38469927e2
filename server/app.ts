import { join } from 'node:path'
import { Outbox } from './account/outbox'
import { Throttle } from './account/throttle'
import type { Feature } from './feature'
import { Vault } from './files/vault'
import type { Filling } from './hooks'
import type { Job } from './jobs'
import { Hub } from './realtime/hub'
import { Presence } from './realtime/presence'
import { Tickets } from './realtime/tickets'
import { JOURNAL } from './store/data-folder'
import { Journal } from './store/journal'
import { Store } from './store/store'
import type { Tables } from './store/tables'
import { createTables } from './tables'
import { Timers } from './time'

export interface Settings {
  dataDir: string
  log: (line: string) => void
  /** Stretches the pauses of scripts and jobs: 1 is lifelike, 0 is at once. */
  pace: number
  /** Opens `/outbox`, whose codes let anyone sign in. */
  outboxKey: string
  /** Linux computers show a real X desktop, where its programs are installed. */
  xDesktop: boolean
  /** Tells every client that it is too old. */
  clientUnsupported?: boolean
  /** Nobody may create a company of their own. */
  platformProvisioning?: boolean
}

/** Everything that one running server holds. */
export interface App {
  settings: Settings
  url: string
  db: Tables
  store: Store
  hub: Hub
  presence: Presence
  tickets: Tickets
  outbox: Outbox
  vault: Vault
  timers: Timers
  throttle: Throttle
  hooks: Filling[]
  jobs: Map<string, Job>
  /** The same without the request that a call adds: what runs later would be recorded as its sender's doing. */
  system: App
  reportFault(error: unknown): void
}

function byName(all: Job[]): Map<string, Job> {
  const jobs = new Map<string, Job>()
  for (const job of all) {
    if (jobs.has(job.name)) throw new Error(`Two jobs are named ${job.name}`)
    jobs.set(job.name, job)
  }
  return jobs
}

export function createApp(settings: Settings, url: string, features: Feature[]): App {
  const db = createTables()
  const store = new Store(db, new Journal(join(settings.dataDir, JOURNAL), settings.log))
  const reportFault = (error: unknown) => settings.log(`Fault: ${error instanceof Error ? error.stack : error}`)
  const hub = new Hub(db, store)
  const app: App = {
    settings,
    url,
    db,
    store,
    hub,
    reportFault,
    presence: new Presence(db, hub),
    outbox: new Outbox(store, settings.log),
    vault: new Vault(settings.dataDir, store, settings.log),
    timers: new Timers(reportFault),
    throttle: new Throttle(),
    tickets: new Tickets(),
    hooks: features.flatMap(({ hooks = [] }) => hooks),
    jobs: byName(features.flatMap(({ jobs = [] }) => jobs)),
    get system() {
      return app
    },
  }
  return app
}
