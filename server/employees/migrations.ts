// Moving an employee with its memory and files: a job that takes one step at a time, also over a restart.
import type { ComputerMigration, MigrationStatus } from '@/core/api/employees/self-serve'
import { isMigrationActive, isMigrationFinished } from '@/core/rules/employees/migration'
import { lookUp } from '@/core/rules/values'
import type { App } from '../app'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { computerOf } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { Hook } from '../hooks'
import { isManager, memberOf } from '../http/membership'
import { conflict, found, Refusal, refused } from '../http/refusal'
import { newId } from '../ids'
import { cancelJob, type Job, job, later } from '../jobs'
import { fromNow, HOUR, now, SECOND } from '../time'
import { memoriesOf, remember, wakeComputer } from './memories'
import type { EmployeeRecord, MigrationRecord } from './records'
import { currentMigrationOf, migrationSupportOf, moveTarget, requireNotMigrating } from './self-serve'
import { place } from './staffing'
import { skillsOf } from './work-methods'

const STEP_MS = 2 * SECOND
const PART_BYTES = 8 * 2 ** 20
const WAIT_LIMIT_MS = 6 * HOUR
/** For a wait during which the employee answers nobody. */
const HOLD_LIMIT_MS = HOUR
const STEPS: MigrationStatus[] = [
  'requested',
  'surveying',
  'preparing_target',
  'packing',
  'uploaded',
  'installing',
  'installed',
  'switching',
  'switched',
  'completed',
]

/** The sizes of the files that a higher feature keeps for the employee. */
export const surveysFiles = new Hook<(app: App, employee: EmployeeRecord) => number[]>()
/** Copies those files into another home, and says whether it could. */
export const copiesFiles = new Hook<(app: App, employee: EmployeeRecord, homeId: string) => boolean>()

const hasReached = ({ status }: MigrationRecord, stage: MigrationStatus) =>
  STEPS.indexOf(status) >= STEPS.indexOf(stage)
const isCancellable = (migration: MigrationRecord) =>
  STEPS.includes(migration.status) && !hasReached(migration, 'switching')

/** From the packing on, new answers wait: what the employee wrote now would stay behind. */
export function isBeingCarried(app: App, employee: EmployeeRecord): boolean {
  const migration = currentMigrationOf(app, employee)
  return migration !== undefined && isMigrationActive(migration) && hasReached(migration, 'packing')
}

export function toMigration(migration: MigrationRecord): ComputerMigration {
  const { companyId, employeeId: agentId, sourceComputerId, requestedBy, ...shown } = migration
  return { ...shown, agentId, cancellable: isCancellable(migration) }
}

/** An example's run never ends by itself, so no move waits for it. */
const isAtWork = ({ db }: App, { id }: EmployeeRecord) =>
  db.runs.by('employee', id).some(({ status, held }) => status === 'running' && !held)

function waitOf(app: App, migration: MigrationRecord, employee: EmployeeRecord): MigrationRecord['waitingFor'] {
  if (!isCancellable(migration) || migration.status === 'requested') return null
  const [source, target] = [migration.sourceComputerId, migration.targetComputerId].map((id) =>
    app.db.computers.get(id),
  )
  if (source?.status === 'offline' && !hasReached(migration, 'uploaded')) return 'source_offline'
  if (migration.status === 'surveying') return null
  if (target?.status === 'offline') return 'target_offline'
  if (target?.status === 'standby') return 'target_waking'
  return migration.status === 'preparing_target' && isAtWork(app, employee) ? 'employee_busy' : null
}

function survey(app: App, employee: EmployeeRecord) {
  const texts = [...memoriesOf(app, employee), ...skillsOf(app, employee)].map(({ body }) => Buffer.byteLength(body))
  const sizes = [...texts, ...surveysFiles.run(app, employee).flat()]
  const plainBytes = sizes.reduce((sum, size) => sum + size, 0)
  return { fileCount: sizes.length, plainBytes, partCount: Math.max(1, Math.ceil(plainBytes / PART_BYTES)) }
}

const memoriesInHome = (app: App, employee: EmployeeRecord) =>
  employee.memory?.onComputer ? memoriesOf(app, employee) : []

const rollBack = (errorCode: string, refusalCode?: string) => ({
  status: 'rolling_back' as const,
  errorCode,
  refusalCode,
})

/** What it had left on the target before. That is neither deleted nor overwritten, only used no more. */
function countAside(app: App, employee: EmployeeRecord, targetId: string): number {
  const homeId = employee.homesLeft?.[targetId]
  if (!homeId) return 0
  const back = { ...employee, homeId }
  return memoriesInHome(app, back).length + surveysFiles.run(app, back).flat().length
}

/** The employee takes the originals along, so that paths inside them (a checkout's) still hold. A copy stays behind. */
function switchOver(app: App, migration: MigrationRecord, employee: EmployeeRecord): Partial<MigrationRecord> {
  const { companyId, entry, requestedBy, targetComputerId } = migration
  const requester = memberOf(app, companyId, requestedBy)
  if (entry !== 'platform' && !(requester && isManager(requester))) return rollBack('requester_not_admin')
  if (isAtWork(app, employee)) return rollBack('switch_refused', 'self_serve_computer_busy')
  try {
    if (entry !== 'platform') moveTarget(app, employee, targetComputerId)
    const copyId = newId('home-')
    if (!copiesFiles.run(app, employee, copyId).every(Boolean)) return rollBack('device_error')
    place(app, employee, { id: targetComputerId }, { source: entry, actorId: requestedBy, copyId })
    for (const memory of memoriesInHome(app, employee)) remember(app, { ...employee, homeId: copyId }, memory)
    return { status: 'switched', asideCount: countAside(app, employee, targetComputerId) }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    // A refusal for want of a seat comes after the record has changed.
    app.db.employees.put(employee)
    return rollBack('switch_refused', error.code)
  }
}

function nextOf(app: App, migration: MigrationRecord, employee: EmployeeRecord): Partial<MigrationRecord> {
  const { status, progress, errorCode } = migration
  if (status === 'rolling_back') return { status: errorCode === 'cancelled' ? 'cancelled' : 'failed' }
  if (status === 'switching') return switchOver(app, migration, employee)
  const next = STEPS[STEPS.indexOf(status) + 1]
  if (status === 'surveying') return { status: next, progress: { ...progress, ...survey(app, employee) } }
  const counter = lookUp({ packing: 'partsUploaded', installing: 'partsDownloaded' } as const, status)
  if (!counter) return { status: next }
  const total = progress.partCount ?? 0
  const done = Math.min(total, progress[counter] + Math.ceil(total / 3))
  return { status: done < total ? status : next, progress: { ...progress, [counter]: done } }
}

function write(app: App, migration: MigrationRecord, change: Partial<MigrationRecord>): MigrationRecord {
  const finished = isMigrationFinished(change.status ?? migration.status)
  const changed = app.db.migrations.update(migration, {
    waitingFor: null,
    updatedAt: now(),
    finishedAt: finished ? now() : null,
    ...change,
  })
  if (finished || changed.waitingFor) cancelJob(app, advanceMigration, changed)
  else later(app, advanceMigration, changed, STEP_MS)
  const { companyId, employeeId, targetComputerId, requestedBy, status, errorCode } = changed
  if (finished)
    audit(app, {
      kind: `computer_migration_${status}`,
      companyId,
      objectId: employeeId,
      actorId: requestedBy,
      detail: { agentId: employeeId, targetComputerId, errorCode },
    })
  return changed
}

export const advanceMigration: Job<MigrationRecord> = job('migration.advance', 'migrations', (app, migration) => {
  const employee = app.db.employees.get(migration.employeeId)
  if (!employee || !isMigrationActive(migration)) return
  const waitingFor = waitOf(app, migration, employee)
  if (waitingFor === 'target_waking')
    later(app, wakeComputer, found(app.db.computers.get(migration.targetComputerId), 'Computer'), STEP_MS)
  write(app, migration, waitingFor ? { waitingFor } : nextOf(app, migration, employee))
})

/** One that waits has no job, so that waiting writes nothing. This takes it up again, or gives it up. */
export function resumeWaitingMigrations(app: App): void {
  for (const migration of app.db.migrations.all()) {
    const { waitingFor, updatedAt, employeeId } = migration
    const employee = waitingFor && app.db.employees.get(employeeId)
    if (!employee) continue
    const timeout = waitingFor.endsWith('offline') ? `${waitingFor}_timeout` : waitingFor
    const [limit, errorCode] = hasReached(migration, 'packing')
      ? [HOLD_LIMIT_MS, 'hold_expired']
      : [WAIT_LIMIT_MS, timeout]
    if (waitOf(app, migration, employee) !== waitingFor) app.store.write(() => write(app, migration, {}))
    else if (updatedAt < fromNow(-limit)) app.store.write(() => write(app, migration, rollBack(errorCode)))
  }
}

/** Whether the caller may move the employee there is for the route to check. */
export function startMigration(
  app: App,
  employee: EmployeeRecord,
  target: ComputerRecord,
  origin: Pick<MigrationRecord, 'entry' | 'requestedBy'>,
): MigrationRecord {
  const { id: employeeId, companyId, config } = employee
  requireFlag(app, companyId, 'kovra_computer_migration', 'computer_migration_off')
  requireNotMigrating(app, employee)
  const source = found(computerOf(app, companyId, config.computerId), 'Computer')
  for (const { supported, reason } of [source, target].map(migrationSupportOf)) {
    if (!supported)
      throw conflict(
        'One of the computers cannot take part in a migration',
        reason === 'platform_unsupported' ? reason : 'computer_runtime_outdated',
      )
  }
  const progress = { fileCount: null, plainBytes: null, partCount: null, partsUploaded: 0, partsDownloaded: 0 }
  const route = { sourceComputerId: source.id, targetComputerId: target.id }
  return write(
    app,
    app.db.migrations.put({
      id: newId('cm-'),
      companyId,
      employeeId,
      status: 'requested',
      progress,
      updatedAt: now(),
      ...route,
      ...origin,
    }),
    {},
  )
}

export function cancelMigration(app: App, migration: MigrationRecord): MigrationRecord {
  if (migration.errorCode === 'cancelled') return migration
  if (!isCancellable(migration)) throw refused('move_under_way')
  return write(
    app,
    migration,
    hasReached(migration, 'installing') ? rollBack('cancelled') : { status: 'cancelled', errorCode: 'cancelled' },
  )
}
