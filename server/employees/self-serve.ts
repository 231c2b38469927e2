// A company's own hires: on the platform's model, from the general template, on a computer that it may choose.
import type { ComputerChoice, MigrationSupport, SelfServeComputers } from '@/core/api/employees/self-serve'
import { hasSelectableComputer } from '@/core/rules/computers/computer-choices'
import { MANAGED_ENGINE, MANAGED_PROFILE } from '@/core/rules/employees/engines'
import { CONFIG_LOCKED_CODE } from '@/core/rules/employees/hiring'
import { isMigrationActive } from '@/core/rules/employees/migration'
import { GENERAL_BLUEPRINT_ID } from '@/core/rules/platform/blueprint-versions'
import type { App } from '../app'
import { flagsOf, requireFlag } from '../company/flags'
import type { CompanyRecord } from '../company/records'
import { computerOf, computersOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { conflict } from '../http/refusal'
import { cut } from '../messaging/views'
import type { EmployeeRecord } from './records'
import { hire, type Occasion, place } from './staffing'

const GENERAL_BLUEPRINT = { id: GENERAL_BLUEPRINT_ID, version: 1, params: {} }
const FIRST_RUNTIME_THAT_MIGRATES = '1.0.65'

export interface JobOffer {
  name: string
  role: string
  jobDescription: string
}

export function migrationSupportOf({ os, daemonVersion }: ComputerRecord): MigrationSupport {
  if (os === 'win32') return { supported: false, reason: 'platform_unsupported' }
  if (!daemonVersion) return { supported: false, reason: 'unknown_version' }
  const outdated = daemonVersion.localeCompare(FIRST_RUNTIME_THAT_MIGRATES, 'en', { numeric: true }) < 0
  return outdated ? { supported: false, reason: 'runtime_outdated' } : { supported: true }
}

export const runsInProgress = ({ db }: App, { id }: EmployeeRecord) =>
  db.runs.by('employee', id).filter(({ status }) => status === 'running').length

/** One that has ended says nothing more once the employee has left the computer where it ended. */
export function currentMigrationOf({ db }: App, { id, config }: EmployeeRecord) {
  const last = db.migrations.by('employee', id).at(-1)
  const endedOn = last?.status === 'completed' ? last.targetComputerId : last?.sourceComputerId
  return isMigrationActive(last) || endedOn === config.computerId ? last : undefined
}

function obstacleOn(
  { id, placement, engines }: ComputerRecord,
  employee?: EmployeeRecord,
): ComputerChoice['unavailableReason'] {
  if (id === employee?.config.computerId) return 'current_computer'
  const keptForIt = employee !== undefined && placement?.exclusiveAgentId === employee.id
  if (placement?.role === 'vm_guest' && !keptForIt) return 'other_employee_vm'
  if (placement?.exclusiveAgentId && !keptForIt) return 'dedicated_to_other_employee'
  return engines.some((engine) => engine.id === MANAGED_ENGINE) ? undefined : 'missing_tvh'
}

export function computerChoices(app: App, companyId: string, employee?: EmployeeRecord): ComputerChoice[] {
  const own = computersOf(app, companyId).filter(({ kind }) => kind === 'local')
  const migrates = employee && flagsOf(app, companyId).kovra_computer_migration
  return own.map((computer) => {
    const { id, name, status, placement } = computer
    const unavailableReason = obstacleOn(computer, employee)
    return {
      id,
      name,
      online: status !== 'offline',
      selectable: !unavailableReason,
      unavailableReason,
      current: unavailableReason === 'current_computer',
      sharedBase: placement?.role === 'shared_base',
      sharedBaseHost: own.some(
        (other) => other.placement?.role === 'shared_base' && other.placement.hostComputerId === id,
      ),
      placement: {
        role: placement?.role,
        hostComputerName: app.db.computers.get(placement?.hostComputerId)?.name,
        activeEmployeeCount: staffOn(app, computer).length,
      },
      migration: migrates ? migrationSupportOf(computer) : undefined,
    }
  })
}

export function moveBlockOf(
  app: App,
  employee: EmployeeRecord,
): NonNullable<SelfServeComputers['agent']>['blockedReason'] {
  const computer = app.db.computers.get(employee.config.computerId)
  if (!computer) return 'unplaced'
  if (computer.kind !== 'local') return 'not_on_own_computer'
  if (isMigrationActive(currentMigrationOf(app, employee))) return 'computer_migration_in_progress'
  if (!hasSelectableComputer(computerChoices(app, employee.companyId, employee))) return 'no_other_computer'
  return runsInProgress(app, employee) ? 'runs_in_progress' : undefined
}

export function requireComputerChoice(app: App, companyId: string): void {
  requireFlag(app, companyId, 'kovra_self_serve_agents', 'self_serve_computer_choice_off')
  requireFlag(app, companyId, 'kovra_self_serve_computer_choice', 'self_serve_computer_choice_off')
}

function chosenComputer(app: App, companyId: string, computerId: string, employee?: EmployeeRecord): ComputerRecord {
  requireComputerChoice(app, companyId)
  const computer = computerOf(app, companyId, computerId)
  if (computer?.kind !== 'local')
    throw conflict('That is not one of the company’s own computers', 'self_serve_computer_not_own')
  const obstacle = obstacleOn(computer, employee)
  if (obstacle === 'current_computer') throw conflict('It is on that computer already', 'self_serve_computer_unchanged')
  if (obstacle) throw conflict('That computer cannot take this employee', 'self_serve_computer_unavailable')
  return computer
}

export function requireNotMigrating(app: App, employee: EmployeeRecord): void {
  if (isMigrationActive(currentMigrationOf(app, employee)))
    throw conflict('It is being moved to another computer', 'computer_migration_in_progress')
}

/** The computer that the company may move it to. */
export function moveTarget(app: App, employee: EmployeeRecord, computerId: string): ComputerRecord {
  if (!employee.config.selfServe) throw conflict('The platform places this employee', CONFIG_LOCKED_CODE)
  const block = moveBlockOf(app, employee)
  if (block === 'unplaced') throw conflict('It has no computer yet', 'self_serve_computer_unplaced')
  if (block === 'not_on_own_computer') throw conflict('It is on a hosted computer', 'self_serve_computer_not_own')
  return chosenComputer(app, employee.companyId, computerId, employee)
}

export function moveSelfServe(
  app: App,
  employee: EmployeeRecord,
  computerId: string,
  occasion: Occasion,
): EmployeeRecord {
  requireNotMigrating(app, employee)
  const target = moveTarget(app, employee, computerId)
  if (runsInProgress(app, employee)) throw conflict('It is working right now', 'self_serve_computer_busy')
  return place(app, employee, target, occasion)
}

/** A computer that is on, a shared base before others, then the emptiest; a hosted one only if the company has none. */
function automaticComputer(app: App, companyId: string): string {
  const rank = ({ online, sharedBase, sharedBaseHost }: ComputerChoice) =>
    (online ? 0 : 3) + (sharedBase ? 0 : sharedBaseHost ? 2 : 1)
  const [own] = computerChoices(app, companyId)
    .filter(({ selectable }) => selectable)
    .sort((a, b) => rank(a) - rank(b) || a.placement.activeEmployeeCount - b.placement.activeEmployeeCount)
  const computer = own ?? computersOf(app, companyId).find((each) => each.kind === 'vps' && !obstacleOn(each))
  if (!computer) throw conflict('No computer is available for a new employee', 'self_serve_no_computer')
  return computer.id
}

export function hireSelfServe(
  app: App,
  company: CompanyRecord,
  { name, role, jobDescription }: JobOffer,
  chosenId: string | null,
  occasion: Occasion,
): EmployeeRecord {
  requireFlag(app, company.id, 'kovra_self_serve_agents')
  const computerId = chosenId ? chosenComputer(app, company.id, chosenId).id : automaticComputer(app, company.id)
  const config = {
    computerId,
    jobDescription,
    providerProfile: MANAGED_PROFILE,
    selfServe: true,
    generalBase: true,
    tools: ['web', 'memory'],
  }
  return hire(
    app,
    company,
    { name, role, bio: cut(jobDescription, 200), blueprint: GENERAL_BLUEPRINT, config },
    occasion,
  )
}
