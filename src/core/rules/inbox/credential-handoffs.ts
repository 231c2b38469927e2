import type { CredentialKind } from '../../api/inbox/connections'
import type { CredentialHandoff, CredentialHandoffStatus } from '../../api/inbox/credential-handoffs'
import type { Translate } from '../../i18n'

export const HANDOFF_POLL_MS = 8000
export const OPEN_HANDOFF_STATUSES: readonly CredentialHandoffStatus[] = ['pending', 'in_progress']

export const connectorKindKey = (kind: CredentialKind) => `conn.kind.${kind}` as const

export const handoffReplaces = ({ replaces, fill }: CredentialHandoff) => replaces === true || fill?.replaces === true

export function handoffTitle(t: Translate, card: CredentialHandoff): string {
  const { agent, connectionName } = card
  const replacing = handoffReplaces(card) ? 'Replace' : ''
  const system = connectionName ?? ''
  if (!agent) return t(`handoff.title.shared${replacing}`, { system })
  return t(`handoff.title.agent${replacing}`, { name: agent.name || agent.id, system })
}

export const isPlainHttpConnection = ({ config }: { config: { host?: string; baseUrl?: string } }) =>
  (config.host ?? config.baseUrl ?? '').startsWith('http:')

export const hasStandaloneTest = ({ type, definition }: { type: string; definition?: { authScheme?: string } }) =>
  type === 'gitea' || definition?.authScheme === 'json_login'
