import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { templateEnginesOf } from '@/core/rules/platform/delivery'
import type { App } from '../app'
import { administrationOf, lastRunAtOf, templateOf } from '../employees/administration'
import type { EmployeeRecord } from '../employees/records'
import { currentMigrationOf } from '../employees/self-serve'
import { sessionPolicyOf } from '../employees/sessions'
import { DAY } from '../time'
import { modelRuntimeIssueOf, pinOf } from './runtime-config'

/** The stand-in runtimes hold one token, renew it each day, and after a revocation fetch one with their next run. */
function gatewayTokensOf(app: App, employee: EmployeeRecord): PlatformEmployee['gatewayTokens'] {
  const gateway = administrationOf(app, employee).managedGateway
  if (!gateway || employee.departedAt) return undefined
  const { revokedAt = '', lastIp, foreignSourceAt } = employee.tokens?.gateway ?? {}
  const lastUsedAt = lastRunAtOf(app, employee)
  const live = Number(gateway.tokenIssued && (lastUsedAt ?? '') >= revokedAt)
  const expiresAt = live ? new Date((Math.floor(Date.now() / DAY) + 1) * DAY).toISOString() : null
  return { live, expiresAt, lastUsedAt, lastIp, foreignSourceAt }
}

/** All that the console's editor and panels start from. */
export function settingsOf(app: App, employee: EmployeeRecord) {
  const { config, policies, blueprint } = employee
  const template = templateOf(app, employee)
  const migration = currentMigrationOf(app, employee)
  const pin = pinOf(employee)
  return {
    blueprintParams: blueprint?.params,
    configLocked: config.configLocked ?? false,
    // A cloud computer's engine has no name outside it.
    engine: (config.engine !== 'managed' && config.engine) || undefined,
    engineInherit: config.engineInherit ?? undefined,
    templateEngines: templateEnginesOf(template),
    model: config.model ?? null,
    reasoningEffort: pin?.reasoningEffort ?? null,
    operatorModelPin: Boolean(pin),
    modelRuntimeIssue: modelRuntimeIssueOf(app, employee),
    tools: config.tools,
    disabledTools: config.disabledTools,
    learningMode: policies.learningMode,
    sessionPolicy: policies.sessions,
    sessionPolicyEffective: sessionPolicyOf(app, employee),
    templateSessions: template?.sessionPolicy,
    gitWorkspace: template?.programs?.some(({ id }) => id === 'git'),
    gatewayTokens: gatewayTokensOf(app, employee),
    connectorTokenForeignSourceAt: employee.tokens?.connector?.foreignSourceAt,
    lastMigration: migration && {
      id: migration.id,
      status: migration.status,
      errorCode: migration.errorCode,
      updatedAt: migration.updatedAt,
    },
  } satisfies Partial<PlatformEmployee>
}
