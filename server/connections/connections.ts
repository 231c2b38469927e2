import type { ConnectionStatus } from '@/core/api/inbox/connections'
import { connectionAddress } from '@/core/rules/platform/connections'
import type { App } from '../app'
import type { Body } from '../http/body'
import { conflict, invalid } from '../http/refusal'
import { newId } from '../ids'
import { now } from '../time'
import { lacksEncryption } from './addresses'
import type { Account, ConnectionRecord } from './records'

export const EMPTY_ACCOUNT: Account = { credential: null, lastProbeAt: null, lastProbeResult: null }

const MAX_USERNAME_LENGTH = 200
const MAX_SECRET_LENGTH = 20_000

type ConnectionDraft = Pick<ConnectionRecord, 'companyId' | 'name' | 'type' | 'config' | 'credentialKinds'> &
  Partial<ConnectionRecord>

export const createConnection = ({ db }: App, draft: ConnectionDraft) =>
  db.connections.put({
    id: newId('conn-'),
    execution: 'server',
    credentialMode: 'shared',
    disabled: false,
    shared: EMPTY_ACCOUNT,
    accounts: {},
    bindings: [],
    createdAt: now(),
    ...draft,
  })

/** Without an employee, the shared one. */
export const accountOf = ({ shared, accounts }: ConnectionRecord, agentId: string | null) =>
  agentId === null ? shared : (accounts[agentId] ?? EMPTY_ACCOUNT)

export function setAccount({ db }: App, connection: ConnectionRecord, agentId: string | null, account: Account) {
  const change = agentId === null ? { shared: account } : { accounts: { ...connection.accounts, [agentId]: account } }
  return db.connections.update(connection, change)
}

export function dropAccount({ db }: App, connection: ConnectionRecord, agentId: string): void {
  const { [agentId]: dropped, ...accounts } = connection.accounts
  if (dropped) db.connections.update(connection, { accounts })
}

/** The shared account becomes one employee's own. */
export function handOverShared(app: App, connection: ConnectionRecord, agentId: string | null): void {
  if (!connection.shared.credential) throw conflict('There is no shared account to hand over', 'no_credential')
  if (accountOf(connection, agentId).credential) throw conflict('The employee has an account already')
  setAccount(app, setAccount(app, connection, agentId, connection.shared), null, EMPTY_ACCOUNT)
}

export function accountStatusOf({ credential, lastProbeResult }: Account): Exclude<ConnectionStatus, 'disabled'> {
  if (!credential) return 'pending_auth'
  return lastProbeResult?.ok === false ? 'error' : 'ready'
}

/** With an account for each employee it is ready as soon as one of them is. */
export function statusOf(connection: ConnectionRecord): ConnectionStatus {
  const { disabled, credentialKinds, credentialMode, shared, accounts } = connection
  if (disabled) return 'disabled'
  if (credentialKinds.length === 0) return 'ready'
  const statuses = (credentialMode === 'shared' ? [shared] : Object.values(accounts)).map(accountStatusOf)
  return (['ready', 'error'] as const).find((status) => statuses.includes(status)) ?? 'pending_auth'
}

/**
 * The one place that sees what was typed. It gives an untested account, and the secret goes no further: the example
 * systems accept any that doesn't begin with "wrong".
 */
export function readCredential(app: App, connection: ConnectionRecord, body: Body | null): Account {
  if (connection.disabled) throw conflict('The connection is switched off', 'connection_disabled')
  const url = URL.parse(connectionAddress(connection))
  if (url && lacksEncryption(app, connection, url))
    throw conflict('The system is reached without encryption', 'plain_http_disabled')
  const kind = connection.credentialKinds.find((each) => each === body?.fields.kind)
  if (!body || !kind) throw invalid('This system takes another kind of credential', 'invalid_credential')
  const secret = body.rawText(kind === 'password' ? 'password' : 'value', MAX_SECRET_LENGTH)
  if (!secret || (kind === 'password' && !body.optionalText('username', MAX_USERNAME_LENGTH))) {
    throw invalid('A field is empty', 'invalid_credential')
  }
  return { ...EMPTY_ACCOUNT, credential: { kind, setAt: now(), accepted: !secret.startsWith('wrong') } }
}

/** The account after a test of its credential. */
export const probed = (account: Account): Account => ({
  ...account,
  lastProbeAt: now(),
  lastProbeResult: account.credential?.accepted ? { ok: true } : { ok: false, code: 'auth_failed' },
})
