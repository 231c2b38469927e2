// Numbers are the platform's to see. Steps and memories are the company's: they need its consent, and it learns of each look.
import type { EmployeeMemoryList, EmployeeRunsPage, RunProcess, WorkDirReport } from '@/core/api/platform/employees'
import type { FeatureFlag } from '@/core/rules/company/flags'
import { audit } from '../../company/audit'
import { requireFlag } from '../../company/flags'
import { auditPrivateMemories, memoriesOf, reachMemory, toMemoryItem } from '../../employees/memories'
import type { EmployeeRecord, RunRecord } from '../../employees/records'
import { sessionsReportOf } from '../../employees/sessions'
import { companyOf } from '../../employees/staffing'
import { limitIn } from '../../http/operator'
import { forbidden, found } from '../../http/refusal'
import { asOperator, type PersonCall } from '../../http/route'
import { newestFirst } from '../../time'
import { computerName } from '../computer-views'
import { healthOf } from '../health'
import { employeeAt, requireDelivered } from '../named'
import { processOf, recentRunsOf, toEmployeeRun } from '../replay'

const MEMORIES_LISTED = 500

function inspected(call: PersonCall, flag: FeatureFlag): EmployeeRecord {
  const employee = requireDelivered(employeeAt(call))
  requireFlag(call, employee.companyId, flag)
  return employee
}

function lookInto(call: PersonCall, employee: EmployeeRecord, kind: string, detail?: object): void {
  const { id, companyId, name } = employee
  if (!companyOf(call, employee).policies.workProcess?.granted)
    throw forbidden('The company has not allowed this', 'work_process_not_granted')
  audit(call, { kind, companyId, objectId: id, forCompany: true, detail: { agentId: id, name, ...detail } })
}

const cursorOf = ({ startedAt, id }: RunRecord) => `${startedAt}|${id}`

export const insightRoutes = [
  asOperator('GET /admin/kovra/employees/:id/runs', (call): EmployeeRunsPage => {
    const employee = inspected(call, 'kovra_work_replay')
    const before = call.query('before')
    const older = recentRunsOf(call, employee)
      .filter((run) => !before || cursorOf(run) < before)
      .sort((a, b) => (cursorOf(a) < cursorOf(b) ? 1 : -1))
    const page = older.slice(0, limitIn(call, 50))
    const last = page.at(-1)
    const { workProcess } = companyOf(call, employee).policies
    return {
      rows: page.map((run) => toEmployeeRun(call, run)),
      nextBefore: last && older.length > page.length ? cursorOf(last) : null,
      access: {
        granted: workProcess?.granted ?? false,
        answered: Boolean(workProcess),
        updatedAt: workProcess?.updatedAt ?? null,
      },
    }
  }),
  asOperator('GET /admin/kovra/employees/:id/runs/:runId', (call): RunProcess => {
    const employee = inspected(call, 'kovra_work_replay')
    const runId = call.param('runId')
    lookInto(call, employee, 'platform_work_process_viewed', { runId })
    return processOf(
      call,
      employee,
      found(
        recentRunsOf(call, employee).find(({ id }) => id === runId),
        'Run',
      ),
    )
  }),

  asOperator('GET /admin/kovra/employees/:id/memories', (call): EmployeeMemoryList => {
    const employee = inspected(call, 'kovra_memory_console')
    lookInto(call, employee, 'platform_memory_viewed')
    const computer = reachMemory(call, employee)
    const all = newestFirst(memoriesOf(call, employee), (memory) => memory.updatedAt)
    const listed = all.slice(0, MEMORIES_LISTED)
    auditPrivateMemories(call, call.user.id, 'viewed', listed)
    return {
      items: listed.map((memory) => {
        const item = toMemoryItem(call, memory, { id: call.user.id, mayChange: false })
        const { path, isIndex, kind, pinned, body, bodyTruncated, updatedAt, source, archived } = item
        return { path, isIndex, kind, pinned, body, bodyTruncated, updatedAt, source, archived }
      }),
      truncated: all.length > listed.length,
      location: computer && 'computer',
      computerName: computer && computerName(computer),
    }
  }),

  asOperator('GET /admin/kovra/employees/:id/health', (call) => healthOf(call, employeeAt(call))),
  asOperator('GET /admin/kovra/employees/:id/work-dirs', (call): WorkDirReport => {
    const { live } = sessionsReportOf(call, employeeAt(call), () => false)
    return { dirs: live?.dirs ?? [], disk: live?.disk }
  }),
]
