import type { BoardColumn, ColumnKind } from '../../api/work/boards'
import type { RunFailureKind, WorkControlAction, WorkItemStatus, WorkStatus } from '../../api/work/work-items'
import type { Tone } from '../tone'
import { isOneOf, keyOfCode, lookUp } from '../values'

/** In the order of every status picker and filter. */
export const WORK_ITEM_STATUS_TONES: Record<WorkItemStatus, Tone> = {
  queued: 'gray',
  ready: 'blue',
  running: 'purple',
  waiting_input: 'amber',
  waiting_approval: 'amber',
  blocked: 'red',
  paused: 'gray',
  reviewing: 'cyan',
  completed: 'green',
  cancelled: 'gray',
}

const isOpen = (status: WorkItemStatus) => status !== 'completed' && status !== 'cancelled'

export const WORK_ITEM_STATUSES = Object.keys(WORK_ITEM_STATUS_TONES) as WorkItemStatus[]
export const OPEN_WORK_ITEM_STATUSES = WORK_ITEM_STATUSES.filter(isOpen)
export const workItemStatusKey = (status: WorkItemStatus) => `wi.status.${status}` as const

/** Where its card belongs. A paused or cancelled one stays where it stood. */
export function columnKindOf(status: WorkItemStatus): ColumnKind | null {
  if (status === 'paused' || status === 'cancelled') return null
  if (status === 'queued' || status === 'ready') return 'todo'
  return status === 'completed' ? 'done' : 'doing'
}

const WORK_STATUS_TONES: Record<WorkStatus, Tone> = {
  todo: 'gray',
  doing: 'blue',
  done: 'green',
  unclassified: 'amber',
}

/** These say more than a card's column does, so a work row shows them instead. */
export const SURFACED_WORK_ITEM_STATUSES = [
  'waiting_input',
  'waiting_approval',
  'blocked',
  'paused',
  'reviewing',
  'cancelled',
] as const

interface RowState {
  status: WorkStatus
  workItemStatus?: WorkItemStatus | null
}

/** A board may have no column for what is done. */
export const boardStatusOf = (
  columns: readonly BoardColumn[],
  columnId: string,
  workItemStatus?: WorkItemStatus | null,
): WorkStatus =>
  workItemStatus === 'completed' ? 'done' : (columns.find(({ id }) => id === columnId)?.kind ?? 'unclassified')

/** What lists, counts and progress go by: cancelled work is neither open nor done, in whatever column its card is. */
export const workStateOf = ({ status, workItemStatus }: RowState) =>
  workItemStatus === 'cancelled' ? workItemStatus : status
export const isOpenWork = (row: RowState) => !isOneOf(['done', 'cancelled'], workStateOf(row))

export function workRowStatus({ status, workItemStatus }: RowState) {
  return isOneOf(SURFACED_WORK_ITEM_STATUSES, workItemStatus)
    ? { tone: WORK_ITEM_STATUS_TONES[workItemStatus], key: workItemStatusKey(workItemStatus) }
    : { tone: WORK_STATUS_TONES[status], key: `work.status.${status}` as const }
}

export const WORK_ITEM_PRIORITIES = ['low', 'normal', 'high', 'urgent'] as const
export const WORK_LIST_LIMIT = 200
export const WORK_ITEM_TITLE_MAX = 500
export const WORK_ITEM_DESCRIPTION_MAX = 8000
export const MAX_WORK_ITEM_INPUTS = 20

/** Of the server's allowed next statuses, those that a person may pick. Pausing and resuming are control actions. */
const transitionTargets = (status: WorkItemStatus, transitions: readonly WorkItemStatus[]) =>
  transitions.filter((next) => (status === 'paused' ? next === 'cancelled' : next !== status && next !== 'paused'))

/** With a control card, cancelling goes through that card and its confirmation. */
export const settableStatuses = (status: WorkItemStatus, transitions: readonly WorkItemStatus[], hasControl: boolean) =>
  transitionTargets(status, transitions).filter((next) => !hasControl || next !== 'cancelled')

export const workItemControlActions = (status: WorkItemStatus): WorkControlAction[] =>
  isOpen(status) ? [status === 'paused' ? 'resume' : 'pause', 'cancel'] : []

const TRANSITION_ERRORS = ['work_item_terminal', 'work_item_control_required', 'work_item_transition_invalid'] as const
const WORK_CONTROL_ERRORS = [
  'work_control_forbidden',
  'work_item_not_paused',
  'run_not_running',
  'work_item_owner_forbidden',
] as const

export const workItemTransitionErrorKey = (code: unknown) => keyOfCode('wi.err.', TRANSITION_ERRORS, code)
export const workControlErrorKey = (code: unknown) =>
  keyOfCode('wi.ctl.err.', WORK_CONTROL_ERRORS, code) ?? workItemTransitionErrorKey(code)

export function stopRunsResultLine({ requested, delivered }: { requested: number; delivered: number }) {
  if (requested === 0) return { key: 'wi.ctl.stopNone', n: 0 } as const
  if (delivered < requested) return { key: 'wi.ctl.stopUndelivered', n: requested - delivered } as const
  return { key: 'wi.ctl.stopSent', n: requested } as const
}

const STOP_UNCONFIRMED_MS = 19_000
export const isStopUnconfirmed = (requestedAt: number | null | undefined, now: number) =>
  typeof requestedAt === 'number' && now - requestedAt >= STOP_UNCONFIRMED_MS

export const closedNoticeKey = (status: WorkItemStatus | null | undefined) =>
  keyOfCode('wi.closedNotice.', ['completed', 'cancelled', 'paused'], status)

const RUN_FAILURE_KIND_KEYS = {
  'wallet-exhausted': 'wi.runFailure.kind.wallet-exhausted',
  'budget-exceeded': 'wi.runFailure.kind.budget-exceeded',
  authentication: 'wi.runFailure.kind.authentication',
  'egress-refused': 'wi.runFailure.kind.egress-refused',
  'content-risk': 'wi.runFailure.kind.content-risk',
  orphaned: 'wi.runFailure.kind.orphaned',
} as const

export const runFailureKindKey = (kind: RunFailureKind | null | undefined) =>
  lookUp(RUN_FAILURE_KIND_KEYS, kind) ?? null
