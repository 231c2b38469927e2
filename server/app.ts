import { join } from 'node:path'
import { Outbox } from './account/outbox'
import { Throttle } from './account/throttle'
import { Vault } from './files/vault'
import { Hub } from './realtime/hub'
import { Presence } from './realtime/presence'
import { Journal } from './store/journal'
import { Store } from './store/store'
import { createTables } from './store/tables'
import { Timers } from './time'

export interface Settings {
  dataDir: string
  log: (line: string) => void
  /** Stretches the pauses of the employees' scripts: 1 is lifelike, 0 is at once. */
  pace: number
  /** Tells every client that it is too old. */
  clientUnsupported?: boolean
  /** Nobody may create a company of their own. */
  platformProvisioning?: boolean
}

/** Everything that one running server holds. */
export function createApp(settings: Settings, url: string) {
  const db = createTables()
  const store = new Store(db, new Journal(join(settings.dataDir, 'records.jsonl'), settings.log))
  const reportFault = (error: unknown) => settings.log(`Fault: ${error instanceof Error ? error.stack : error}`)
  const hub = new Hub(db, store)
  return {
    settings,
    url,
    db,
    store,
    hub,
    reportFault,
    presence: new Presence(db, hub),
    outbox: new Outbox(store, settings.log),
    vault: new Vault(settings.dataDir, settings.log),
    timers: new Timers(reportFault),
    throttle: new Throttle(),
  }
}

export type App = ReturnType<typeof createApp>
