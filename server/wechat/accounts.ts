import type { WechatComputer, WechatEmployeeGrantState } from '@/core/api/channels/wechat'
import { WECHAT_OPERATIONS } from '@/core/rules/company/wechat'
import type { App } from '../app'
import { headsDepartment, whyNoHead } from '../company/departments'
import { flagsOf } from '../company/flags'
import { employeeOf } from '../company/participants'
import { computerOf, computersOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import type { EmployeeRecord } from '../employees/records'
import { isManager } from '../http/membership'
import type { Call } from '../http/route'
import { pairId } from '../ids'
import type { TodoEntry } from '../inbox/todo'
import { openOperations } from '../templates/capabilities'
import { fromNow, SECOND } from '../time'
import type { WechatInstance } from './records'

/** The Macs that belong to one employee alone. */
export const macsOf = (app: App, companyId: string) =>
  computersOf(app, companyId).filter(
    ({ os, placement }) => os === 'darwin' && (placement?.role === 'dedicated' || placement?.role === 'vm_guest'),
  )

export const instanceOn = ({ db }: App, { id, companyId }: ComputerRecord) =>
  db.wechatInstances.by('company', companyId).find(({ computerId }) => computerId === id)

/** A grant counts only while its employee is on staff, and on that computer. */
export const grantsInForce = (app: App, { companyId, computerId, grants }: WechatInstance) =>
  grants.flatMap((grant) => {
    const employee = employeeOf(app, companyId, grant.agentId)
    return employee?.config.computerId === computerId ? { ...grant, employee } : []
  })

export function endGrants({ db }: App, { id, companyId }: EmployeeRecord): void {
  for (const instance of db.wechatInstances.by('company', companyId)) {
    const grants = instance.grants.filter(({ agentId }) => agentId !== id)
    if (grants.length < instance.grants.length) db.wechatInstances.update(instance, { grants })
  }
}

/** The account that could be used on it at this moment. */
export function usableAccountOn({ db }: App, computer: ComputerRecord): string | null {
  const report = db.wechatReports.get(computer.id)
  const works =
    computer.status !== 'offline' && report?.running && report.compatible && report.missingPrograms.length === 0
  return works ? report.accountRef : null
}

export function toWechatComputer(app: App, computer: ComputerRecord): WechatComputer {
  const report = app.db.wechatReports.get(computer.id)
  const [employee] = staffOn(app, computer)
  const {
    compatible = false,
    missingPrograms = ['wechat', 'kovra-wechat'],
    clientVersion = null,
    toolVersion = null,
  } = report ?? {}
  const accountRef = report?.running ? report.accountRef : null
  return {
    accountRef,
    compatible,
    missingPrograms,
    clientVersion,
    toolVersion,
    computerId: computer.id,
    computerName: computer.name,
    agentId: employee?.id ?? null,
    agentName: employee?.name ?? null,
    instanceId: instanceOn(app, computer)?.id ?? null,
    // A moment ago: a page whose clock is a little behind would not trust a report from its future.
    reportedAt: computer.offlineSince ?? fromNow(-30 * SECOND),
    loggedIn: accountRef !== null,
  }
}

export function grantStateOf(app: App, employee: EmployeeRecord): WechatEmployeeGrantState {
  const computer = computerOf(app, employee.companyId, employee.config.computerId)
  const instance = computer && instanceOn(app, computer)
  const grant = instance?.grants.find(({ agentId }) => agentId === employee.id)
  const ready = computer !== undefined && usableAccountOn(app, computer) === instance?.accountRef
  const eligibleOperations = openOperations(app, employee, 'wechat', WECHAT_OPERATIONS)
  return {
    enabled: flagsOf(app, employee.companyId).kovra_wechat,
    platformEnabled: eligibleOperations.length > 0,
    granted: grant !== undefined,
    instanceId: instance?.id ?? null,
    label: instance?.label ?? null,
    ready,
    operations: grant?.operations ?? [],
    chatRefs: grant?.chatRefs ?? [],
    eligibleOperations,
    chats: (ready && app.db.wechatReports.get(computer.id)?.chats) || [],
  }
}

/** A granted account that needs a person at its computer. One that is offline has an entry of its own. */
export function wechatTodos(call: Call): TodoEntry[] {
  const { db, company, member } = call
  if (!flagsOf(call, company.id).kovra_wechat) return []
  return macsOf(call, company.id).flatMap((computer): TodoEntry[] => {
    const [instance, report] = [instanceOn(call, computer), db.wechatReports.get(computer.id)]
    if (!instance || !report || computer.offlineSince || (report.running && report.accountRef === instance.accountRef))
      return []
    const own = grantsInForce(call, instance)
      .map(({ employee }) => employee)
      .filter(({ departmentId }) => isManager(member) || headsDepartment(call, member, departmentId))
    return own.slice(0, 1).map(({ id, name, departmentId }) => ({
      key: pairId('wechat', instance.id, report.changedAt),
      kind: 'wechat_attention',
      title: computer.name,
      createdAt: report.changedAt,
      dismissable: true,
      agent: { id, name },
      ref: {
        reason: report.running ? 'login_required' : 'not_running',
        employees: own.map((employee) => employee.name).join('、'),
        noHead: whyNoHead(call, departmentId),
      },
    }))
  })
}
