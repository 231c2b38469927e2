import { copiesFiles, surveysFiles } from '../employees/migrations'
import type { Feature } from '../feature'
import type { Tables } from '../store/tables'
import { SECOND } from '../time'
import { stopPeers } from './peer'
import { endAllSessions, endLapsedSessions } from './sessions'
import { copyWorkspace, workspaceFileSizes } from './workspace'

/** A session lasts only as long as what these say of its person and its workplace. */
const RIGHTS: (keyof Tables)[] = [
  'sessions',
  'users',
  'companies',
  'members',
  'departments',
  'grants',
  'employees',
  'computers',
]

/** The stand-in for the runtime on a work computer. Each kind of channel is a feature of its own, in a folder here. */
export const remote: Feature = {
  hooks: [surveysFiles.with(workspaceFileSizes), copiesFiles.with(copyWorkspace)],
  start(app) {
    app.timers.every(SECOND, () => endLapsedSessions(app))
    app.store.watch(RIGHTS, () => endLapsedSessions(app))
  },
  stop(app) {
    endAllSessions(app)
    stopPeers(app)
  },
}
