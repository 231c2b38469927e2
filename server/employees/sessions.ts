import type { AgentSessionsReport, WorkDisk } from '@/core/api/employees/employees'
import { isParallelPolicy, resolveSessionPolicy } from '@/core/rules/employees/session-policy'
import { sumOf } from '@/core/rules/lists'
import { WORK_ITEM_PRIORITIES } from '@/core/rules/work/work-items'
import type { App } from '../app'
import { accessTo } from '../company/access'
import { whyNoHead } from '../company/departments'
import { employeesOf } from '../company/participants'
import { computerOf, toApiComputer } from '../computers/computers'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { newestFirst } from '../time'
import type { WorkItemRecord } from '../work/records'
import { templateOf } from './administration'
import { isBeingCarried } from './migrations'
import type { EmployeeRecord } from './records'

const GIB = 2 ** 30
/** The stand-in computers all have a disk of this size, whatever this machine has. */
const DISK_BYTES = 256 * GIB
const DISK_LIMITS = { warnBytes: 5 * GIB, limitBytes: 20 * GIB, minFreeBytes: 5 * GIB }

export const sessionPolicyOf = (app: App, employee: EmployeeRecord) =>
  resolveSessionPolicy(templateOf(app, employee)?.sessionPolicy, employee.policies.sessions)

export const dirBytes = ({ db }: App, { files, workDir }: WorkItemRecord) =>
  sumOf(files, ({ key }) => db.files.get(key)?.size) + (workDir?.otherBytes ?? 0)

/** The person whose work lies there: what an employee does belongs to whoever gave it. */
export const dirOwnerOf = ({ db }: App, { ownerId, createdBy }: WorkItemRecord) =>
  db.users.get(ownerId)?.id ?? createdBy

const itemsWithDir = ({ db }: App, { id, companyId }: EmployeeRecord) =>
  db.workItems.by('company', companyId).filter(({ workDir }) => workDir?.employeeId === id)

function workDiskOf(app: App, employee: EmployeeRecord): WorkDisk {
  const bytes = sumOf(itemsWithDir(app, employee), (item) => dirBytes(app, item))
  const freeBytes = Math.max(0, DISK_BYTES - bytes)
  return {
    ...DISK_LIMITS,
    bytes,
    freeBytes,
    truncated: false,
    overLimit: bytes > DISK_LIMITS.limitBytes,
    lowSpace: freeBytes < DISK_LIMITS.minFreeBytes,
  }
}

function sessionModeOf(app: App, employee: EmployeeRecord) {
  const policy = sessionPolicyOf(app, employee)
  const computer = computerOf(app, employee.companyId, employee.config.computerId)
  const heldForRuntime =
    isParallelPolicy(policy) &&
    computer?.status !== 'offline' &&
    Boolean(computer && toApiComputer(computer).daemon_outdated)
  return { policy, heldForRuntime, workSessions: isParallelPolicy(policy) && !heldForRuntime }
}

/** The work that the employee has begun, and the work that is still to come, each in the order of its turn. */
export function workloadOf(app: App, employee: EmployeeRecord) {
  const isFifo = sessionPolicyOf(app, employee).priorityPolicy === 'fifo'
  const rank = ({ priority }: WorkItemRecord) => (isFifo ? 0 : WORK_ITEM_PRIORITIES.indexOf(priority ?? 'normal'))
  const items = app.db.workItems
    .by('company', employee.companyId)
    .filter(({ ownerId, workDir }) => ownerId === employee.id || workDir?.employeeId === employee.id)
    .sort((a, b) => rank(b) - rank(a) || a.createdAt.localeCompare(b.createdAt))
  return {
    lanes: items.filter(({ status }) => ['running', 'waiting_input', 'waiting_approval'].includes(status)),
    queue: items.filter(({ status, workDir, awaitsTurn }) => status === 'ready' && (awaitsTurn || !workDir)),
  }
}

/** The waiting work that the employee's limits let go on now. During a move to another computer, none. */
export function nextWorkOf(app: App, employee: EmployeeRecord): WorkItemRecord | undefined {
  if (isBeingCarried(app, employee)) return undefined
  const { policy, workSessions } = sessionModeOf(app, employee)
  const { lanes, queue } = workloadOf(app, employee)
  const runs = app.db.runs.by('employee', employee.id).filter((run) => run.status === 'running' && run.workItemId)
  // An example's run never ends by itself, so it never takes the last slot.
  const hasSlot = runs.every(({ held }) => held) || (workSessions && runs.length < policy.maxParallelSessions)
  const hasLane = workSessions ? lanes.length < policy.maxActiveWorkItems : hasSlot
  return [...(hasSlot ? lanes : []), ...(hasLane ? queue : [])].find(({ awaitsTurn }) => awaitsTurn)
}

const laneStateOf = ({ status, awaitsTurn }: WorkItemRecord) =>
  (awaitsTurn && 'waiting_slot') || (status === 'running' ? 'running' : 'idle')

/** The work in a project that `sees` denies is listed without its title. */
export function sessionsReportOf(
  app: App,
  employee: EmployeeRecord,
  sees: (projectId: string | null) => boolean,
): AgentSessionsReport {
  const { db } = app
  const { id, companyId } = employee
  const computer = computerOf(app, companyId, employee.config.computerId)
  const report = sessionModeOf(app, employee)
  if (!report.workSessions || !computer || computer.status === 'offline') return report

  const named = ({ id: workItemId, title, projectId }: WorkItemRecord) =>
    sees(projectId) ? { workItemId, title, titleHidden: false } : { workItemId, titleHidden: true }
  const { lanes, queue } = workloadOf(app, employee)
  const live: AgentSessionsReport['live'] = {
    reportedAt: Date.now(),
    socialBusy: db.turns.by('company', companyId).some(({ employeeId }) => employeeId === id),
    lanes: lanes.map((item) => ({
      ...named(item),
      state: laneStateOf(item),
      diskBytes: dirBytes(app, item),
    })),
    queue: queue.map((item, index) => ({
      ...named(item),
      position: index + 1,
      queuedAt: Date.parse(item.createdAt),
      priority: item.priority ?? undefined,
    })),
    dirs: itemsWithDir(app, employee)
      .filter((item) => !lanes.includes(item) && !queue.includes(item))
      .map((item) => ({
        ...named(item),
        state: item.endedAt ? 'retained' : 'idle',
        diskBytes: dirBytes(app, item),
        sizeTruncated: false,
        lastUsedAt: Date.parse(item.endedAt ?? item.updatedAt),
        releaseRequested: item.workDir?.releaseRequested === true,
        ownerId: dirOwnerOf(app, item),
      })),
    disk: workDiskOf(app, employee),
  }
  return { ...report, live }
}

export const workDirTodos = (call: Call) =>
  employeesOf(call, call.company.id).flatMap((employee): TodoEntry[] => {
    if (!accessTo(call, call.member, employee).manage) return []
    const { id, name, departmentId } = employee
    const { bytes, limitBytes, freeBytes, minFreeBytes, overLimit, lowSpace } = workDiskOf(call, employee)
    const [last] = newestFirst(itemsWithDir(call, employee), (item) => item.updatedAt)
    if (!last || !(overLimit || lowSpace)) return []
    const alert = lowSpace ? 'low_space' : 'over_limit'
    const ref = { alert, bytes, limitBytes, freeBytes, minFreeBytes, noHead: whyNoHead(call, departmentId) }
    return [
      {
        key: pairId('work-dirs', id, alert),
        kind: 'work_dirs_alert',
        title: name,
        createdAt: last.updatedAt,
        dismissable: true,
        agent: { id, name },
        ref,
      },
    ]
  })
