import type { ApiComputer } from '@/core/api/computers/computers'
import { COMPUTER_NAME_MAX } from '@/core/rules/computers/pairing'
import type { App } from '../app'
import { audit } from '../company/audit'
import { employeesOf } from '../company/participants'
import { Hook } from '../hooks'
import type { Body } from '../http/body'
import { conflict } from '../http/refusal'
import { announceInbox } from '../inbox/approvals'
import { job, later } from '../jobs'
import { everyoneIn } from '../realtime/hub'
import { MINUTE, now } from '../time'
import type { ComputerRecord } from './records'

export const LATEST_DAEMON_VERSION = '1.0.69'

export function computerOf({ db }: App, companyId: string, id: string | null | undefined): ComputerRecord | undefined {
  const computer = db.computers.get(id)
  return computer?.companyId === companyId && !computer.revokedAt ? computer : undefined
}

export const computersOf = ({ db }: App, companyId: string) =>
  db.computers.by('company', companyId).filter(({ revokedAt }) => !revokedAt)

export const staffOn = (app: App, { id, companyId }: ComputerRecord) =>
  employeesOf(app, companyId).filter(({ config }) => config.computerId === id)

export const lastSeenOf = ({ offlineSince }: ComputerRecord) => offlineSince ?? now()

/** As an employee's place of work. One in the cloud sleeps between runs, which strands nobody. */
export function workplaceStatusOf(
  { db }: App,
  computerId: string | null | undefined,
): ComputerRecord['status'] | 'revoked' | undefined {
  const computer = db.computers.get(computerId)
  if (computer?.revokedAt) return 'revoked'
  return computer?.kind === 'cloud' && computer.status === 'offline' ? 'standby' : computer?.status
}

/** What every member may know of it. */
export function toApiComputer(computer: ComputerRecord): ApiComputer {
  const { id, name, kind, status, engines, daemonVersion, runtimeTarget } = computer
  const expected = runtimeTarget?.daemonVersion ?? LATEST_DAEMON_VERSION
  return {
    id,
    name,
    kind,
    status,
    available_engines: engines.map((engine) => engine.id),
    detected_engines: engines,
    engines_detected_at: lastSeenOf(computer),
    engine_defaults: computer.engineDefaults,
    last_seen_at: lastSeenOf(computer),
    paired_at: computer.pairedAt,
    daemon_version: daemonVersion,
    latest_daemon_version: expected,
    daemon_outdated: daemonVersion.localeCompare(expected, 'en', { numeric: true }) < 0,
    daemon_supervised: computer.supervised,
  }
}

/** Clients read the whole list again, so it serves for any change. */
export function announceComputer({ hub }: App, { id, companyId, status }: ComputerRecord): void {
  hub.emit(everyoneIn({ companyId }), { type: 'computers.status', computerId: id, status })
}

/** It is there again, or done with its work, and takes up what waited for it. */
export const onComputerBack = new Hook<(app: App, computer: ComputerRecord) => void>()

/** Until then, an outage is a restart or a walk to another room. */
export const OUTAGE_MS = 10 * MINUTE
export const reportOutage = job('computer.outage', 'computers', (app, { companyId }) => announceInbox(app, companyId))

export function setComputerStatus(app: App, { id }: { id: string }, status: ComputerRecord['status']): void {
  const computer = app.db.computers.get(id)
  if (!computer || computer.revokedAt || computer.status === status) return
  if (status === 'offline') later(app, reportOutage, computer, OUTAGE_MS)
  announceComputer(
    app,
    app.db.computers.update(computer, { status, offlineSince: status === 'offline' ? now() : null }),
  )
  if (computer.status === 'offline' || status === 'online') onComputerBack.run(app, computer)
}

export function renameComputer(app: App, computer: ComputerRecord, body: Body): void {
  const { id, companyId, kind, revokedAt, name: previousName } = computer
  if (kind === 'cloud' || revokedAt) throw conflict('This computer cannot be renamed')
  const name = body.text('name', COMPUTER_NAME_MAX)
  announceComputer(app, app.db.computers.update(computer, { name }))
  audit(app, { kind: 'computer_renamed', companyId, objectId: id, detail: { computerId: id, previousName, name } })
}

/** Its employees stay on it, unable to work, until somebody places them elsewhere. */
export function revokeComputer(app: App, computer: ComputerRecord): void {
  if (computer.kind === 'cloud') throw conflict('A cloud computer cannot be removed')
  const { id, companyId, name, revokedAt, offlineSince } = computer
  if (revokedAt) return
  const gone = { revokedAt: now(), status: 'offline', offlineSince: offlineSince ?? now() } as const
  announceComputer(app, app.db.computers.update(computer, gone))
  audit(app, { kind: 'computer_revoked', companyId, objectId: id, detail: { computerId: id, name } })
}
