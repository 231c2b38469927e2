// What people may ask of a work item's status and of its runs.
import type { StoppedRuns, WorkItemStatus } from '@/core/api/work/work-items'
import { canManageSessions } from '@/core/rules/employees/sessions'
import type { App } from '../app'
import { audit } from '../company/audit'
import { recordInSight } from '../company/project-access'
import type { RunRecord } from '../employees/records'
import { endRun } from '../employees/runs'
import { dirOwnerOf } from '../employees/sessions'
import { isManager } from '../http/membership'
import { conflict, forbidden, found, Refusal, refused } from '../http/refusal'
import { asOperator, type Call, inCompany, type OpenCall } from '../http/route'
import { job, later } from '../jobs'
import { requireActiveProject } from '../messaging/access'
import { SECOND } from '../time'
import type { WorkItemRecord } from './records'
import { announceWork, isCutOff, isLeftBehind, runsOf, setWorkStatus, takeUp } from './work-items'

const TRANSITIONS: Record<WorkItemStatus, WorkItemStatus[]> = {
  queued: ['ready', 'running', 'cancelled'],
  ready: ['running', 'completed', 'cancelled'],
  running: ['ready', 'blocked', 'reviewing', 'completed', 'cancelled'],
  waiting_input: ['running', 'cancelled'],
  waiting_approval: ['running', 'cancelled'],
  blocked: ['running', 'cancelled'],
  paused: ['cancelled'],
  reviewing: ['running', 'completed', 'cancelled'],
  completed: ['running'],
  cancelled: [],
}

/** Nobody would begin what an employee who has left had still to start. */
export const transitionsOf = (app: App, item: WorkItemRecord) =>
  TRANSITIONS[item.status].filter((next) => next !== 'running' || item.status !== 'ready' || !isLeftBehind(app, item))

export const mayControl = ({ member, user }: Call, item: WorkItemRecord) =>
  isManager(member) || item.ownerId === user.id
export const runningRunsOf = (app: App, item: WorkItemRecord) =>
  runsOf(app, item).filter(({ status }) => status === 'running')

export function writableItem(call: Call): WorkItemRecord {
  const item = recordInSight(call, call.db.workItems, 'Work item')
  requireActiveProject(call, item.projectId)
  return item
}

function controlled(call: Call, item = writableItem(call)): WorkItemRecord {
  if (!mayControl(call, item)) throw forbidden('You may not control this work', 'work_control_forbidden')
  return item
}

const ended = () => conflict('This work has ended', 'work_item_terminal')

export function requestStatus(call: Call, item: WorkItemRecord, status: WorkItemStatus): void {
  if (item.status === 'cancelled') throw ended()
  if (status === 'cancelled') controlled(call, item)
  else if (status === 'paused' || item.status === 'paused')
    throw conflict('Pausing and resuming belong to work control', 'work_item_control_required')
  if (!TRANSITIONS[item.status].includes(status))
    throw conflict(`${item.status} cannot change to ${status}`, 'work_item_transition_invalid')
  if (!transitionsOf(call, item).includes(status)) throw refused('employee_departed')
  setWorkStatus(call, item, status)
}

export const confirmStop = job('work.confirm-stop', 'runs', (app, run) => {
  endRun(app, run, { status: 'cancelled' })
  const item = app.db.workItems.get(run.workItemId)
  if (item) announceWork(app, item)
})

/** A run on a computer that can't be reached goes on. */
function stop(app: App, runs: readonly RunRecord[]): StoppedRuns {
  const reached = runs.filter((run) => !isCutOff(app, run))
  for (const run of reached) later(app, confirmStop, run, 1.5 * SECOND)
  return { runs: { requested: runs.length, delivered: reached.length } }
}

/** Work that was paused or ended while its computer was away stops now. */
export function stopLeftoverRuns(app: App): void {
  for (const item of app.db.workItems.all()) if (item.status !== 'running') stop(app, runningRunsOf(app, item))
}

function halt(call: Call, status: 'paused' | 'cancelled') {
  const item = controlled(call)
  if (item.endedAt) throw ended()
  const stopped = stop(call, runningRunsOf(call, item))
  setWorkStatus(call, item, status)
  return { ...stopped, wakes: { queued: 0 } }
}

export const removeWorkDir = job('work.remove-dir', 'workItems', (app, item) => {
  if (item.workDir?.releaseRequested) announceWork(app, app.db.workItems.update(item, { workDir: null }))
})

function releaseWorkDir(call: OpenCall, item: WorkItemRecord | undefined): WorkItemRecord {
  if (!item || item.workDir?.employeeId !== call.param('agentId'))
    throw new Refusal(404, 'Work directory not found', 'work_dir_not_found')
  if (runningRunsOf(call, item).length > 0) throw conflict('The directory is in use', 'work_dir_in_use')
  announceWork(call, call.db.workItems.update(item, { workDir: { ...item.workDir, releaseRequested: true } }))
  later(call, removeWorkDir, item, 20 * SECOND)
  return item
}

export const controlRoutes = [
  inCompany('POST /kovra/agents/:agentId/work-dirs/:id/release', (call) => {
    const item = recordInSight(call, call.db.workItems, 'Work directory')
    if (!canManageSessions(call.member.role, call.user.id, dirOwnerOf(call, item)))
      throw forbidden('You may not release this directory', 'work_control_forbidden')
    releaseWorkDir(call, item)
  }),
  asOperator('POST /admin/kovra/employees/:agentId/work-dirs/:id/release', (call) => {
    const { db } = call
    const agentId = call.param('agentId')
    if (db.computers.get(db.employees.get(agentId)?.config.computerId)?.status === 'offline')
      throw conflict('Its computer is offline', 'work_dir_unreported')
    const { id, companyId } = releaseWorkDir(call, db.workItems.get(call.param('id')))
    audit(call, {
      kind: 'work_dir_release_requested',
      companyId,
      objectId: agentId,
      detail: { agentId, workItemId: id },
    })
  }),
  inCompany('POST /kovra/work-items/:id/pause', (call) => halt(call, 'paused')),
  inCompany('POST /kovra/work-items/:id/cancel', (call) => halt(call, 'cancelled')),
  inCompany('POST /kovra/work-items/:id/resume', (call) => {
    const item = controlled(call)
    if (!item.paused) throw conflict('This work is not paused', 'work_item_not_paused')
    if (setWorkStatus(call, item, item.paused.resumesTo).status === 'ready') later(call, takeUp, item, 3 * SECOND)
    return { ...stop(call, []), wakes: { queued: item.paused.heldWakes ?? 0 } }
  }),
  inCompany(
    'POST /kovra/work-items/:id/stop-runs',
    (call): StoppedRuns => stop(call, runningRunsOf(call, controlled(call))),
  ),
  inCompany('POST /kovra/runs/:id/stop', (call): StoppedRuns => {
    const run = recordInSight(call, call.db.runs, 'Run')
    controlled(call, found(call.db.workItems.get(run.workItemId), 'Run'))
    if (run.status !== 'running') throw conflict('This run has ended', 'run_not_running')
    return stop(call, [run])
  }),
]
