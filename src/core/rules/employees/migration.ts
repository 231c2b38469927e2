// Moving an employee with its memory and files. The server drives every step; these rules put them into words.
import type { ComputerMigration, MigrationSupport, SelfServeComputers } from '../../api/employees/self-serve'
import type { Translate } from '../../i18n'
import { MOVE_REFUSAL_KEYS } from '../computers/computer-choices'
import type { Tone } from '../tone'
import { isOneOf, keyOfCode, lookUp } from '../values'

export const MIGRATION_POLL_MS = 3000
export const MIGRATION_SHOWN_MS = 86_400_000
const MIGRATION_TERMINAL_STATUSES = ['completed', 'failed', 'cancelled'] as const

type MaybeMigration = ComputerMigration | null | undefined

export const isMigrationFinished = (status: string) => isOneOf(MIGRATION_TERMINAL_STATUSES, status)
export const isMigrationActive = (migration: { status: string } | null | undefined) =>
  Boolean(migration && !isMigrationFinished(migration.status))

export const shouldShowMigration = (migration: MaybeMigration, now: number) =>
  isMigrationActive(migration) ||
  now - Date.parse(migration?.finishedAt ?? migration?.updatedAt ?? '') < MIGRATION_SHOWN_MS

export const hasMigrationInfo = (list: SelfServeComputers | null | undefined) =>
  [list?.agent, ...(list?.computers ?? [])].some((each) => each?.migration !== undefined)

const NAMED_STATUSES = [
  'requested',
  'surveying',
  'preparing_target',
  'packing',
  'installing',
  'switching',
  'switched',
  'completed',
  'rolling_back',
  'failed',
  'cancelled',
] as const

export const migrationStatusKey = (status: string) =>
  keyOfCode(
    'cm.status.',
    NAMED_STATUSES,
    lookUp({ uploaded: 'installing', installed: 'switching' }, status) ?? status,
  ) ?? 'cm.status.unknown'

export const migrationTone = (status: string) =>
  lookUp<Tone>({ completed: 'green', failed: 'red', cancelled: 'gray', rolling_back: 'amber' }, status) ?? 'blue'

export const migrationWaitingKey = (reason: string | null | undefined) =>
  reason
    ? (keyOfCode('cm.waiting.', ['source_offline', 'target_offline', 'target_waking', 'employee_busy'], reason) ??
      'cm.waiting.unknown')
    : null

const migrationWhyKey = (reason: unknown) =>
  keyOfCode('cm.why.', ['runtime_outdated', 'platform_unsupported'], reason) ?? 'cm.why.unknown_version'

interface SupportReason {
  side: 'source' | 'target'
  name: string
  reasonKey: ReturnType<typeof migrationWhyKey>
}

interface Move {
  /** Absent while no computer is chosen; `null` for one that says nothing of itself. */
  target?: MigrationSupport | null
  source?: MigrationSupport | null
  targetName: string
  sourceName: string
}

export function computerMoveSupport(move: Move): { shown: boolean; enabled: boolean; reasons: SupportReason[] } {
  if (move.target === undefined) return { shown: false, enabled: false, reasons: [] }
  const reasons = (['source', 'target'] as const)
    .filter((side) => !move[side]?.supported)
    .map((side): SupportReason => ({ side, name: move[`${side}Name`], reasonKey: migrationWhyKey(move[side]?.reason) }))
  return { shown: true, enabled: reasons.length === 0, reasons }
}

export const migrationReasonLine = (t: Translate, { side, name, reasonKey }: SupportReason) =>
  t(`cm.why.line.${side}`, { name, reason: t(reasonKey) })

const MIGRATION_ERROR_KEYS = {
  ...MOVE_REFUSAL_KEYS,
  computer_runtime_outdated: 'cm.err.computer_runtime_outdated',
  platform_unsupported: 'cm.err.platform_unsupported',
  employee_busy: 'cm.err.employee_busy',
  employee_moving: 'cm.err.employee_moving',
  changed_during_move: 'cm.err.changed_during_move',
  target_disk_full: 'cm.err.target_disk_full',
  too_large: 'cm.err.too_large',
  manifest_mismatch: 'cm.err.manifest_mismatch',
  pack_corrupt: 'cm.err.pack_corrupt',
  name_collision: 'cm.err.name_collision',
  relay_unavailable: 'cm.err.relay_unavailable',
  source_offline_timeout: 'cm.err.source_offline_timeout',
  target_offline_timeout: 'cm.err.target_offline_timeout',
  requester_not_admin: 'cm.err.requester_not_admin',
  cancelled: 'cm.err.cancelled',
  expired: 'cm.err.expired',
  device_error: 'cm.err.device_error',
  target_employee_running: 'cm.err.target_employee_running',
  hold_expired: 'cm.err.hold_expired',
  switch_refused: 'cm.err.switch_refused',
  computer_migration_off: 'cm.err.computer_migration_off',
  self_serve_computer_unavailable: 'cm.err.self_serve_computer_unavailable',
  seat_limit_reached: 'cm.err.seat_limit_reached',
} as const

export function migrationErrorText(
  t: Translate,
  { errorCode, refusalCode }: Pick<ComputerMigration, 'errorCode' | 'refusalCode'>,
): string | null {
  if (!errorCode) return null
  const refusal = errorCode === 'switch_refused' && lookUp(MIGRATION_ERROR_KEYS, refusalCode)
  if (refusal) return t('cm.err.switch_refused_because', { reason: t(refusal) })
  return t(lookUp(MIGRATION_ERROR_KEYS, errorCode) ?? 'cm.err.unknown')
}

/** Only the side that started it tries it again. */
export const canRetryMigrationHere = (migration: MaybeMigration, surface: string) =>
  migration?.status === 'failed' &&
  migration.errorCode !== 'platform_unsupported' &&
  (migration.entry === 'platform') === (surface === 'platform')
