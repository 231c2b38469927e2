// All that operators are told of one computer. Of runs it tells only that they failed, never what they said.
import type {
  OverviewConnection,
  OverviewEmployee,
  PlatformComputerOverview,
  RecentError,
} from '@/core/api/platform/computers'
import { versionChoices } from '@/core/rules/platform/blueprint-versions'
import { isVmGone } from '@/core/rules/platform/vms'
import type { App } from '../app'
import { nameOf } from '../company/participants'
import { PROGRAMS } from '../components/registry'
import { toComponentComputer } from '../components/rollout'
import { lastSeenOf, staffOn } from '../computers/computers'
import type { ComputerRecord } from '../computers/records'
import { accountOf } from '../connections/connections'
import type { ConnectionRecord } from '../connections/records'
import { versionsOf } from '../connectors/catalogue'
import { templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { computerName } from '../fleet/computer-views'
import { pairId } from '../ids'
import { blueprintAccessOf } from '../templates/blueprints'
import { DAY, fromNow, newestFirst } from '../time'
import { programsOn } from './programs'
import { runtimeStanding } from './runtime-target'

const isRecent = (time: string) => time > fromNow(-7 * DAY)

const failedRuns = ({ db }: App, { id }: EmployeeRecord) =>
  newestFirst(
    db.runs.by('employee', id).filter(({ status, startedAt }) => status === 'failed' && isRecent(startedAt)),
    ({ startedAt }) => startedAt,
  )

function locationOf(app: App, { id, companyId, placement }: ComputerRecord): PlatformComputerOverview['location'] {
  const { computers, vms, installations } = app.db
  const host = computers.get(placement?.hostComputerId)
  if (host) return { role: 'guest', host: { computerId: host.id, name: computerName(host) } }
  if (placement?.role !== 'vm_host') return { role: 'computer' }
  const own = vms.by('company', companyId).filter((vm) => vm.hostComputerId === id && !isVmGone(vm))
  const guests = own.map(({ id: vmId, employeeName: name, agentId, guestComputerId: computerId }) => ({
    vmId,
    name,
    computerId,
    employeeName: nameOf(app, agentId ?? ''),
    components: installations
      .by('computer', computerId ?? '')
      .map(({ component, installedVersion }) => ({ component, installedVersion })),
  }))
  return { role: 'host', guests }
}

function toEmployee(app: App, employee: EmployeeRecord): OverviewEmployee {
  const { id, name, companyId, managedBy, config, blueprint } = employee
  const failed = failedRuns(app, employee)
  const own = { id, name, managedBy, configLocked: config.configLocked === true }
  const failures = { failedRuns7d: failed.length, lastFailedAt: failed[0]?.startedAt }
  if (!blueprint) return { ...own, ...failures }
  const { blueprints, granted, pins } = blueprintAccessOf(app, companyId)
  const [template, pinnedVersion] = [templateOf(app, employee), pins?.[blueprint.id]]
  const choices = versionChoices(blueprints, blueprint.id, blueprint.version, pinnedVersion)
  return {
    ...own,
    ...failures,
    blueprint: {
      id: blueprint.id,
      version: blueprint.version,
      name: template?.name,
      status: template?.status,
      granted: granted.includes(blueprint.id),
      upgradeTo: choices.filter(({ direction }) => direction === 'upgrade'),
      pinnedVersion,
    },
  }
}

/** Those of the staff who are bound to it, and the accounts that they work with. */
function usageOf(connection: ConnectionRecord, staff: EmployeeRecord[]) {
  const isBound = (id: string | null) => connection.bindings.some(({ agentId }) => agentId === id)
  const users = staff.filter(({ id }) => isBound(null) || isBound(id))
  const holders = connection.credentialMode === 'per_agent' ? users.map(({ id }) => id) : [null]
  return { connection, users, isOpenToAll: isBound(null), accounts: holders.map((id) => accountOf(connection, id)) }
}

function toConnection(
  app: App,
  { connection, users, isOpenToAll, accounts }: ReturnType<typeof usageOf>,
): OverviewConnection {
  const { id, name, type, execution, credentialMode, disabled, definition, credentialKinds } = connection
  const credentials = accounts.flatMap(({ credential }) => credential ?? [])
  const [tested] = newestFirst(accounts, ({ lastProbeAt }) => lastProbeAt ?? '')
  const latestVersion = definition && versionsOf(app, definition.id).at(-1)?.version
  const [total, configured] = [accounts.length, credentials.length]
  return {
    id,
    name,
    type,
    execution,
    credentialMode,
    disabled,
    scope: isOpenToAll ? 'company' : 'employee',
    employees: users.map(({ name }) => ({ name })),
    definition: definition && {
      ...definition,
      latestVersion,
      upgradable: (latestVersion ?? '').localeCompare(definition.version, 'en', { numeric: true }) > 0,
    },
    accountSummary: credentialMode === 'per_agent' ? { total, configured, missing: total - configured } : undefined,
    credential: {
      configured: configured > 0 || credentialKinds.length === 0,
      setAt: newestFirst(credentials, ({ setAt }) => setAt)[0]?.setAt,
    },
    lastProbe: tested?.lastProbeAt ? { ok: null, ...tested.lastProbeResult, at: tested.lastProbeAt } : undefined,
  }
}

function grouped(errors: Omit<RecentError, 'count'>[]): RecentError[] {
  const groups = new Map<string, RecentError>()
  for (const error of newestFirst(errors, ({ at }) => at).filter(({ at }) => isRecent(at))) {
    const key = pairId(error.source, error.subject, error.code)
    const group = groups.get(key) ?? { ...error, count: 0 }
    groups.set(key, { ...group, count: group.count + 1 })
  }
  return [...groups.values()]
}

export function overviewOf(app: App, computer: ComputerRecord): PlatformComputerOverview {
  const { id, kind, revokedAt, companyId, supervised, engines } = computer
  const staff = staffOn(app, computer)
  const programs = programsOn(app, computer)
  const uses = app.db.connections
    .by('company', companyId)
    .map((connection) => usageOf(connection, staff))
    .filter(({ users }) => users.length > 0)

  return {
    computer: {
      id,
      kind,
      revokedAt,
      companyId,
      name: computerName(computer),
      enginesReportedAt: lastSeenOf(computer),
      daemonSupervised: kind === 'cloud' ? undefined : supervised,
    },
    location: locationOf(app, computer),
    runtime: runtimeStanding(computer),
    engines: engines.map((engine) => ({ id: engine.id })),
    programs: {
      reported: programs !== undefined,
      items: PROGRAMS.map(({ id, name, distribution }) => ({
        id,
        name,
        distribution,
        found: programs?.includes(id) ?? null,
        requiredBy: staff
          .filter((each) => templateOf(app, each)?.programs?.some((program) => program.id === id))
          .map(({ name }) => name),
      })),
    },
    components: app.db.installations
      .by('computer', id)
      .map((each) => ({ ...toComponentComputer(app, each), component: each.component })),
    employees: staff.map((employee) => toEmployee(app, employee)),
    connections: uses.map((use) => toConnection(app, use)),
    recentErrors: grouped([
      ...staff.flatMap((employee) =>
        failedRuns(app, employee).map(({ failureKind = 'unknown', startedAt }) => ({
          source: 'run',
          subject: employee.name,
          code: failureKind,
          at: startedAt,
        })),
      ),
      ...uses.flatMap(({ connection, accounts }) =>
        accounts.flatMap(({ lastProbeResult: result, lastProbeAt: at }) =>
          at && result?.code ? { source: 'connection', subject: connection.name, code: result.code, at } : [],
        ),
      ),
    ]),
  }
}
