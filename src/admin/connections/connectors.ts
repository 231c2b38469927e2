import type { CompanyConnection, ConnectionAccount, ConnectionStatus } from '@/core/api/inbox/connections'
import { errorMessage } from '@/core/errors'
import { failureText } from '@/core/format/failures'
import { formatDate } from '@/core/format/time'
import type { Translate } from '@/core/i18n'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { errorCode } from '@/core/transport/api-error'

export const ConnectionStatusTones: Record<ConnectionStatus, Tone> = {
  pending_auth: 'amber',
  ready: 'green',
  error: 'red',
  disabled: 'gray',
}

const ConnectorTypeLabels = { gitea: 'Gitea', github: 'GitHub' }

export const connectorTypeLabel = ({ definition, type }: CompanyConnection, t: Translate) =>
  definition?.name ?? (type === 'viridar' ? t('conn.type.viridar') : (lookUp(ConnectorTypeLabels, type) ?? type))

const FAILURE_KEYS = {
  credential_store_unavailable: 'conn.err.store',
  connection_disabled: 'conn.err.disabled',
  no_computer: 'conn.err.noComputer',
  computer_unavailable: 'conn.err.computerOffline',
  runtime_outdated: 'conn.err.runtimeOutdated',
  probe_incomplete: 'conn.err.probeIncomplete',
  computer_execution_disabled: 'conn.err.computerOff',
  plain_http_disabled: 'handoff.err.plainHttp',
} as const

export function connectionFailureText(failure: unknown, t: Translate): string {
  if (errorCode(failure) === 'invalid_credential') return t('conn.err.invalid', { detail: errorMessage(failure) })
  return failureText(t, failure, (code) => lookUp(FAILURE_KEYS, code) ?? null)
}

type Tested = Pick<ConnectionAccount, 'lastProbeAt' | 'lastProbeResult'>

/** `login` is the account that the system reported, where it is to be named. */
export function lastTestText({ lastProbeAt, lastProbeResult }: Tested, t: Translate, locale: string, login?: string) {
  if (!lastProbeAt || !lastProbeResult) return null
  const date = formatDate(lastProbeAt, locale)
  if (!lastProbeResult.ok) return t('conn.probe.notPassed', { date, code: lastProbeResult.code ?? '—' })
  return login ? t('conn.probe.passed', { date, login }) : t('conn.probe.passedPlain', { date })
}

export const accountOf = ({ accounts }: CompanyConnection, agentId: string) =>
  accounts.find((account) => account.agentId === agentId)

/** Each with its own account, if it has one. */
export const boundEmployees = (connection: CompanyConnection) =>
  connection.bindings.flatMap(({ agentId: id, agentName }) =>
    id ? { id, name: agentName ?? id, account: accountOf(connection, id) } : [],
  )

export function accountsSummary(connection: CompanyConnection): { ready: number; total: number; tone: Tone } {
  const accounts = boundEmployees(connection).map(({ account }) => account)
  const ready = accounts.filter((account) => account?.credential && account.status === 'ready').length
  const total = accounts.length
  if (accounts.some((account) => account?.status === 'error')) return { ready, total, tone: 'red' }
  return { ready, total, tone: total > 0 && ready === total ? 'green' : 'amber' }
}
