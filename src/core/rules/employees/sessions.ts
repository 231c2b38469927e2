// Reading what an employee's computer reports about its work sessions and their directories.
import type { AgentSessionsReport, WorkDir } from '../../api/employees/employees'
import type { Translate } from '../../i18n'
import { isCompanyManager } from '../company/roles'
import { isFiniteNumber, keyOfCode } from '../values'
import { WORK_ITEM_PRIORITIES } from '../work/work-items'

export const queueOrderKey = (order: unknown) => (order === 'priority' ? 'sess.order.priority' : 'sess.order.fifo')
export const sessionLaneKey = (state: unknown) =>
  keyOfCode('sess.lane.', ['running', 'waiting_slot'], state) ?? 'sess.lane.idle'
export const sessionDirStateKey = (state: unknown) => (state === 'retained' ? 'sess.dir.retained' : 'sess.dir.idle')
export const workItemPriorityKey = (priority: unknown) => keyOfCode('wi.priority.', WORK_ITEM_PRIORITIES, priority)

export function sessionReportMode({ workSessions, policy, live }: AgentSessionsReport) {
  if (!workSessions || !policy) return 'single'
  return live ? 'live' : 'unreported'
}

export const singleSessionReasonKey = ({ heldForRuntime }: AgentSessionsReport) =>
  heldForRuntime ? 'emp.sess.singleOldRuntime' : 'emp.sess.singlePolicy'

export const sortSessionQueue = <Entry extends { position: number; queuedAt: number }>(queue: readonly Entry[]) =>
  queue.toSorted((a, b) => a.position - b.position || a.queuedAt - b.queuedAt)

export const sortSessionDirs = <Dir extends Pick<WorkDir, 'diskBytes' | 'lastUsedAt'>>(dirs: readonly Dir[]) =>
  dirs.toSorted((a, b) => (b.diskBytes ?? -1) - (a.diskBytes ?? -1) || a.lastUsedAt - b.lastUsedAt)

interface SessionEntry {
  agentName: string
  state: string
  position?: number | null
  queueLength?: number | null
}

export function workItemSessionLine({ agentName: name, state, position, queueLength }: SessionEntry) {
  if (state === 'queued' && isFiniteNumber(position) && isFiniteNumber(queueLength))
    return { key: 'wi.sess.queued', vars: { name, n: position, total: queueLength } } as const
  const key =
    state === 'queued'
      ? ('wi.sess.queuedBare' as const)
      : keyOfCode('wi.sess.', ['running', 'waiting_slot', 'idle', 'retained', 'dir'], state)
  return key && { key, vars: { name } }
}

type MaybeId = string | null | undefined

export const canManageSessions = (role: MaybeId, viewerId: MaybeId, ownerId: MaybeId) =>
  isCompanyManager(role) || (Boolean(viewerId) && viewerId === ownerId)

export const exceedsLimit = (value: unknown, limit: unknown) =>
  typeof value === 'number' && typeof limit === 'number' && value > limit

export const timestampToIso = (milliseconds: unknown): string | null =>
  isFiniteNumber(milliseconds) && milliseconds > 0 ? new Date(milliseconds).toJSON() : null

export const sessionTitle = (t: Translate, { title, titleHidden }: { title?: string | null; titleHidden?: boolean }) =>
  titleHidden ? t('emp.sess.hiddenTitle') : title || t('emp.sess.untitled')
