import type {
  AgentRun,
  AgentRunEvent,
  TriageEconomics,
  WakeEconomics,
  WorkspaceEntry,
  WorkspaceFile,
} from '@/core/api/employees/observability'
import { clamp } from '@/core/rules/values'
import { employeeOf } from '../../company/participants'
import { limitIn } from '../../http/operator'
import { forbidden, found } from '../../http/refusal'
import { asManager, type Call, recordOf } from '../../http/route'
import type { NoPromise } from '../../store/store'
import { fromNow, HOUR, newestFirst } from '../../time'
import { triageEconomicsOf, wakeEconomicsOf } from '../economics'
import type { RunRecord } from '../records'
import { agentRunStatus, eventsOf, toAgentRun, workspaceOf } from '../traces'

const asDeveloper = <Answer>(address: `GET /${string}`, handle: (call: Call) => NoPromise<Answer>) =>
  asManager<Answer>(address, (call) => {
    if (call.header('x-mirvox-dev-mode') !== '1') throw forbidden('Developer mode is off')
    return handle(call)
  })

const hoursOf = (call: Call) => clamp(Number(call.query('sinceHours')) || 24, 1, 720)

function runsAsked(call: Call, hours?: number): RunRecord[] {
  const agentId = call.query('agentId')
  const since = hours ? fromNow(-hours * HOUR) : ''
  return call.db.runs
    .by('company', call.company.id)
    .filter(({ employeeId, startedAt }) => employeeId === (agentId ?? employeeId) && startedAt >= since)
}

const workspaceAsked = (call: Call) =>
  workspaceOf(call, found(employeeOf(call, call.company.id, call.query('agentId') ?? null), 'Employee'))

export const developerRoutes = [
  asDeveloper('GET /agents/observability/runs', (call): AgentRun[] => {
    const status = call.query('status')
    const asked = runsAsked(call).filter((run) => !status || agentRunStatus(run) === status)
    return newestFirst(asked, (run) => run.startedAt)
      .slice(0, limitIn(call, 80))
      .map((run) => toAgentRun(call, run))
  }),
  asDeveloper('GET /agents/observability/runs/:id/events', (call): AgentRunEvent[] =>
    eventsOf(call, recordOf(call, call.db.runs, 'Run')),
  ),
  asDeveloper(
    'GET /agents/observability/triage',
    (call): TriageEconomics => triageEconomicsOf(call, runsAsked(call, hoursOf(call))),
  ),
  asDeveloper(
    'GET /agents/observability/wakes',
    (call): WakeEconomics => wakeEconomicsOf(call, call.company.id, runsAsked(call, hoursOf(call)), hoursOf(call)),
  ),
  asDeveloper('GET /devtools/agent-workspace', (call): WorkspaceEntry[] =>
    workspaceAsked(call).map(({ path, size }) => ({ path, size })),
  ),
  asDeveloper(
    'GET /devtools/agent-workspace/file',
    (call): WorkspaceFile =>
      found(
        workspaceAsked(call).find(({ path }) => path === call.query('path')),
        'File',
      ),
  ),
]
