import { statfsSync } from 'node:fs'
import type { AgentSessionsReport, WorkDisk } from '@/core/api/employees/employees'
import type { WorkItemStatus } from '@/core/api/work/work-items'
import { isParallelPolicy, resolveSessionPolicy } from '@/core/rules/employees/session-policy'
import { WORK_ITEM_PRIORITIES } from '@/core/rules/employees/sessions'
import type { App } from '../app'
import { computerOf, toApiComputer } from '../computers/computers'
import type { WorkItemRecord } from '../work/records'
import type { EmployeeRecord } from './records'
import { templateOf } from './templates'

const GIB = 2 ** 30
const DISK_LIMITS = { warnBytes: 5 * GIB, limitBytes: 20 * GIB, minFreeBytes: 5 * GIB }

export const sessionPolicyOf = (app: App, employee: EmployeeRecord) =>
  resolveSessionPolicy(templateOf(app, employee)?.sessionPolicy, employee.policies.sessions)

export function workDiskOf(app: App, { id, companyId }: EmployeeRecord): WorkDisk {
  const sizes = app.db.workItems
    .by('company', companyId)
    .flatMap(({ workDir }) => (workDir?.employeeId === id ? [workDir.diskBytes] : []))
  const bytes = sizes.reduce<number>((sum, size = 0) => sum + size, 0)
  const { bavail, bsize } = statfsSync(app.settings.dataDir)
  const freeBytes = bavail * bsize
  return {
    ...DISK_LIMITS,
    bytes,
    freeBytes,
    truncated: sizes.includes(undefined),
    overLimit: bytes > DISK_LIMITS.limitBytes,
    lowSpace: freeBytes < DISK_LIMITS.minFreeBytes,
  }
}

/** The work in a project that `sees` denies is listed without its title. */
export function sessionsReportOf(
  app: App,
  employee: EmployeeRecord,
  sees: (projectId: string | null) => boolean,
): AgentSessionsReport {
  const { db } = app
  const { id, companyId } = employee
  const policy = sessionPolicyOf(app, employee)
  const computer = computerOf(app, companyId, employee.config.computerId)
  const heldForRuntime =
    isParallelPolicy(policy) &&
    computer?.status !== 'offline' &&
    Boolean(computer && toApiComputer(computer).daemon_outdated)
  const report = { policy, heldForRuntime, workSessions: isParallelPolicy(policy) && !heldForRuntime }
  if (!report.workSessions || !computer || computer.status === 'offline') return report

  const items = db.workItems.by('company', companyId)
  const inStatus = (...statuses: WorkItemStatus[]) =>
    items.filter(({ ownerId, status }) => ownerId === id && statuses.includes(status))
  const named = ({ id: workItemId, title, projectId }: WorkItemRecord) =>
    sees(projectId) ? { workItemId, title, titleHidden: false } : { workItemId, titleHidden: true }
  const rank = ({ priority }: WorkItemRecord) =>
    policy.priorityPolicy === 'fifo' ? 0 : WORK_ITEM_PRIORITIES.indexOf(priority ?? 'normal')
  const lanes = inStatus('running', 'waiting_input', 'waiting_approval')
  const queue = inStatus('ready', 'queued').sort((a, b) => rank(b) - rank(a) || a.createdAt.localeCompare(b.createdAt))
  const withDir = items.filter(({ workDir }) => workDir?.employeeId === id)
  const live: AgentSessionsReport['live'] = {
    reportedAt: Date.now(),
    socialBusy: db.turns.by('company', companyId).some(({ employeeId }) => employeeId === id),
    lanes: lanes.map((item) => ({
      ...named(item),
      state: item.status === 'running' ? 'running' : 'idle',
      diskBytes: item.workDir?.diskBytes,
    })),
    queue: queue.map((item, index) => ({
      ...named(item),
      position: index + 1,
      queuedAt: Date.parse(item.createdAt),
      priority: item.priority ?? undefined,
    })),
    dirs: withDir
      .filter((item) => !lanes.includes(item))
      .map((item) => ({
        ...named(item),
        state: item.endedAt ? 'retained' : 'idle',
        diskBytes: item.workDir?.diskBytes,
        sizeTruncated: false,
        lastUsedAt: Date.parse(item.endedAt ?? item.updatedAt),
        releaseRequested: item.workDir?.releaseRequested === true,
        ownerId: db.users.get(item.ownerId)?.id ?? item.createdBy,
      })),
    disk: workDiskOf(app, employee),
  }
  return { ...report, live }
}
